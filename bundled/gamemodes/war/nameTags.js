// How players tell the people of their side apart.
import { flatDistance } from '../../js/sdk/index.js';

/** In metres. The game shows name tags up to 70 m from the camera, which may be some metres behind a player. */
const NEAR = 60;
const PLAYER = '◆';

/** Only teammates show their names. Players are marked, and medics see who is wounded. */
export function nameTag({ team, name, isPlayer, health, maxHealth }, viewer) {
  if (team !== viewer?.data.team) return null;
  const tag = isPlayer ? `${PLAYER} ${name}` : name;
  if (viewer.character?.role !== 'medic') return tag;
  // In steps, since it is sent whenever it changes.
  const tenths = Math.ceil((10 * health) / maxHealth);
  return tenths < 10 ? `${tag} ✚ ${10 * tenths}%` : tag;
}

/** The players of the viewer's side who may be too far away for a tag. */
export const farPlayers = ({ game: { actors }, livingParticipants }, viewer) =>
  livingParticipants
    .filter((participant) => participant !== viewer && participant.team === viewer.data.team)
    .map(({ id, name, character }) => ({ id, name: `${PLAYER} ${name}`, pos: actors.position(character) }))
    .filter(({ pos }) => !viewer.character || flatDistance(pos, viewer.character.pos) > NEAR)
    .map(({ id, name, pos: { x, y, z } }) => ({ id, name, pos: { x, y, z } }));
