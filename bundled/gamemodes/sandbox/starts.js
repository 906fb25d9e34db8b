// All in metres.
const BESIDE_A_FRIEND = { min: 3, max: 8 };
const BESIDE_ATTEMPTS = 8;
/** Enemies this close find a player anywhere, and those in sight shoot from a little nearer than that. */
const NEAR_ENEMY = 40;
const IN_SIGHT = 120;
const EYE_HEIGHT = 1.6;

/** In radians. Looking down this little, the tool gun aims at the ground 11 m ahead. */
const PITCH = -0.15;
const TURN = Math.PI / 12;
/** Metres to what the tool gun aims at. */
const OPEN_GROUND = 8;

const eyesAt = ({ x, y, z }) => ({ x, y: y + EYE_HEIGHT, z });
const distance = (a, b) => Math.hypot(a.x - b.x, a.z - b.z);
const nearestFirst = (places, to) => places.sort((a, b) => distance(a, to) - distance(b, to));

/** Where a player starts: beside another one, and where no enemy would shoot them at once. `facing` is a friend. */
export function startFor(mode, participant) {
  const { actors, combat, factions } = mode.game;
  const friends = mode.livingParticipants
    .filter((other) => other !== participant)
    .map(({ character }) => actors.position(character));
  const enemies = actors
    .all({ alive: true })
    .filter((actor) => factions.relation(actor, participant.data.team) === 'hostile')
    .map((actor) => actors.eye(actor));

  /** The distance to the nearest enemy who is a threat there. */
  function safety(at) {
    const eyes = eyesAt(at);
    const threats = enemies.filter((enemy) => {
      const metres = distance(enemy, at);
      return metres < NEAR_ENEMY || (metres < IN_SIGHT && combat.lineOfSight(enemy, eyes));
    });
    return Math.min(...threats.map((enemy) => distance(enemy, at)));
  }

  let best = { at: undefined, metres: -1 };
  for (const at of possibleStarts(mode, participant, friends)) {
    if (!at) continue;
    const metres = safety(at);
    if (metres > best.metres) best = { at, metres };
    if (metres === Infinity) break;
  }
  return { at: best.at, facing: nearestFirst(friends, best.at)[0] };
}

/** The best first. */
function* possibleStarts(mode, participant, friends) {
  const { map, spawn } = mode.game;
  for (const friend of friends) yield besideFriend(mode, friend);
  const usual = mode.participantSpot(participant);
  const near = friends[0] ?? usual;
  yield* nearestFirst([usual, ...map.spawnPoints], near);
  // Nearer, if the map is small.
  for (let min = IN_SIGHT; min > 10; min /= 2) yield spawn.spread(near, { min, max: 2 * min });
}

/** Within the friend's sight if possible, since what players have built may have hollows without a way out. */
function besideFriend({ game: { combat, spawn } }, friend) {
  let at;
  for (let n = 0; n < BESIDE_ATTEMPTS; n++) {
    at = spawn.spread(friend, BESIDE_A_FRIEND);
    if (!at || combat.lineOfSight(eyesAt(friend), eyesAt(at))) break;
  }
  return at;
}

/** Turns a new player, as little as possible, to open ground on which their tool gun can place something. */
export function faceOpenGround({ actors, sandbox }, character, tools) {
  const { yaw } = character;
  const entry = sandbox.entry(tools.selected);
  let best = { yaw, metres: 0 };
  for (let n = 0; n < 24 && best.metres < OPEN_GROUND; n++) {
    // To the left and to the right in turn.
    const turned = yaw + (n % 2 ? 1 : -1) * Math.ceil(n / 2) * TURN;
    actors.face(character, turned, { pitch: PITCH });
    const point = tools.surface();
    const metres = tools.placement(entry, point) ? 0 : distance(point, character.pos);
    if (metres > best.metres) best = { yaw: turned, metres };
  }
  actors.face(character, best.yaw, { pitch: PITCH });
}
