// The news that ships with the game. A post describes only what this version can do.

const RELEASE = { date: '2026-12-26', version: '0.1.8' };

const POSTS = [
  {
    id: 'studio',
    title: 'Six workshops in the Studio',
    body: 'Make maps, weapons, vehicles, objects, characters and rules, and try each of them at once.',
    paragraphs: [
      'The Studio opens from the main menu. Its Map Workshop shapes terrain, builds with blocks, doors and props, and playtests the map with an installed mode.',
      'Four workshops turn a model of your own into an addon, and the Logic Workshop makes a game mode from blocks.',
      'To get started, read docs/creating.md.',
    ],
    highlights: ['Test rooms that run the real game', 'Undo everywhere', 'Exports are ordinary packages'],
  },
  {
    id: 'sandbox',
    title: 'Free Mode',
    body: 'Spawn anything that is installed, lift and throw it, then weld, hinge, rope and wire it together.',
    paragraphs: [
      'Everyone in Free Mode holds a tool gun. Its menu shows props, items, characters, vehicles and objects by picture.',
      'On a server, what you build is yours alone unless the host turns on sharing.',
    ],
    highlights: ['A gravity tool', 'Joints and wires', 'Undo and clean-up'],
  },
  {
    id: 'war',
    title: 'The fight for Port Ember',
    body: 'Pick a side and a kit, then take the town place by place in War, on foot or in whatever the motor pool has.',
    paragraphs: [
      'In War, two sides start at their bases and fight for the objective sites of a town. Every site that a side holds scores for it, and the round ends at the score or time limit.',
      'Computer-controlled soldiers fight beside you and against you, while civilians go about their day between the fronts.',
      'Choose Play to set the length of the round, your side and your kit. Each mode remembers its own settings.',
    ],
    highlights: [
      'Capture and hold objective sites',
      'A choice of side and kit',
      'Motor pools for both sides',
    ],
  },
  {
    id: 'vehicles',
    title: 'Wheels, tracks, rotors and oars',
    body: 'Cars, tanks, helicopters, jets and boats can all be driven, and all be wrecked.',
    paragraphs: [
      'Walk up to a vehicle and interact to get in. Every seat has its own camera, and some have a weapon.',
      'Land vehicles and aircraft are rigid bodies: suspensions work, crashes do damage, and a destroyed vehicle stays behind as a wreck.',
      'Boats have decks to stand on and a helm to take. Damage one enough and it sinks.',
    ],
    highlights: [
      'Seats that can be changed on the move',
      'Mounted guns, shells and rockets',
      'Packages can add vehicle types',
    ],
  },
  {
    id: 'combat',
    title: 'Where a shot goes',
    body: 'Bullets leave the muzzle and not the camera, so cover protects you and also gets in your way.',
    paragraphs: [
      'A shot is traced from the gun to the point that you aim at. Where it hits matters, and so does the armour that is worn there.',
      'Grenades bounce and roll, explosions push bodies and vehicles, and smoke blocks the sight of every computer-controlled character.',
      'The fallen drop as ragdolls, and leave what they carried behind.',
    ],
    highlights: [
      'Hit zones and armour plates',
      'Guns, blades, grenades and rocks',
      'Crouch, lie prone and lean around corners',
    ],
  },
  {
    id: 'characters',
    title: 'The Character Workshop',
    body: 'Try every piece of clothing and gear on an animated character, and keep the outfits that you like.',
    paragraphs: [
      'The Character Workshop in the main menu shows the same models and fitted gear as the game. Dress one, tint each piece, and watch it walk, run and jump.',
      'An outfit can be saved under a name, or exported as JSON for a role of your own mode or addon.',
      'To play as one of the models, choose it under "Your player model" on the Play page.',
    ],
    highlights: ['Nine equipment slots', 'Ten preview animations', 'Up to 30 saved outfits'],
  },
  {
    id: 'npcs',
    title: 'Characters with something to do',
    body: 'Soldiers take cover, medics treat the wounded, and civilians run from gunfire.',
    paragraphs: [
      'A computer-controlled character has the same controls as you. It has to see or hear you before it reacts.',
      'Its role lists behaviours, and it keeps choosing the one that suits the moment best.',
      'The base roles are an ordinary addon, so a package of your own can extend them or add new ones.',
    ],
    highlights: [
      'Paths over stairs and through doors',
      'Roles that inherit from each other',
      'A bear, as an example of another body',
    ],
  },
  {
    id: 'port-ember',
    title: 'An island town',
    body: 'Port Ember has towers, market streets, a harbour, a beach, and suburbs on the rise behind them.',
    paragraphs: [
      'The town is assembled from a layout and a seed when the map loads, and is the same every time.',
      'The sun casts shadows, lamps light the streets at night, and the sea can be swum in for as long as your stamina lasts.',
      'If it runs slowly, choose a lower graphics preset in Settings, or switch single effects off.',
    ],
    highlights: [
      'Day and night',
      'Three graphics presets',
      'Models and sounds generated by the project itself',
    ],
  },
  {
    id: 'packages',
    title: 'Everything is a package',
    body: 'Modes, maps and addons are folders with a manifest and a script, the bundled ones included.',
    paragraphs: [
      'Copy a package folder into the game and restart to install it. The Addons page lists what was found.',
      'A broken package is set aside together with those that depend on it, and the main menu says why. The rest of the game still starts.',
      'To write a mode of your own, begin with docs/modding.md.',
    ],
    highlights: [
      'Plain JavaScript, without a build step',
      'Settings that appear on the Play page',
      'Key bindings for every installed input profile',
    ],
  },
];

export const DEVLOG = {
  _help: 'Generated from tools/assets/menu/devlog.ts. The newest post comes first.',
  formatVersion: 1,
  entries: POSTS.map((post) => ({ ...RELEASE, ...post })),
};
