// War and Free Mode have the same file, since a package imports only its own.

/** How long someone who is gone may take to come back before the others are told. */
const RETURN_SECONDS = 20;
const SEND_EVERY_SECONDS = 0.05;

/** What a mode writes in the chat: its own lines, and who joins and leaves. */
export class ChatNews {
  #waiting = [];
  /** Those who may come back: ids by name. */
  #lost = new Map();
  #timers;

  /** `name` is the sender that players see. */
  constructor(mode, name) {
    const { chat, resources } = mode.game;
    this.#timers = resources.create('news');
    // The chat refuses a line that follows the last one too closely, which is then sent again.
    this.#timers.every('send', SEND_EVERY_SECONDS, () => {
      const [text] = this.#waiting;
      if (text !== undefined && chat.send({ name, text }).ok) this.#waiting.shift();
    });
    mode.listen('participantJoined', ({ participant }) => {
      if (!this.#lost.delete(participant.name) && !participant.local) this.say(`${participant.name} joined`);
    });
    mode.listen('participantLeft', ({ participant }) => {
      if (!this.#lost.has(participant.name)) this.say(`${participant.name} left`);
    });
  }

  say(text) {
    this.#waiting.push(text);
  }

  /** Call it from `onConnectionLost`, unless the player left on purpose. */
  awaitReturn({ id, name }) {
    this.#lost.set(name, id);
    this.#timers.after(`lost-${id}`, RETURN_SECONDS, () => {
      // Someone who came back and is gone again has a new id and a new timer.
      if (this.#lost.get(name) !== id) return;
      this.#lost.delete(name);
      this.say(`${name} left`);
    });
  }
}
