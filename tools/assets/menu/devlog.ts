// The news that ships with the game, newest first. A post describes only what the game can do.

const POSTS = [
  {
    id: 'building',
    date: '2026-11-15',
    version: '0.1.8',
    title: 'Build a house. Or a cart. Or both.',
    body: 'Free Mode has walls that line up, wheels that turn and wires that switch things on. What will you make?',
    paragraphs: [
      'Lay a floor, put walls on its edges, and close it with a roof. The pieces line up with what you aim at, and a green box shows where the next one goes. Then move in: there are lamps, beds, tables and chairs.',
      'Prefer something that moves? Boards, beams and wheels are loose until you join them. Weld them, hinge them, tie them together with rope, or wire a lamp to a switch across the room.',
      'In a game of your own, what you build isn’t saved: it is gone when you quit or start another game. On a server, nobody else can take your house apart, unless the host turns on sharing. If you leave, your things wait for you for up to a day.',
    ],
    highlights: [
      'A spawn menu with a picture of everything',
      'Hinges, ropes, welds and wires',
      'Undo, for when the roof was a bad idea',
    ],
  },
  {
    id: 'people',
    date: '2026-11-11',
    version: '0.1.7',
    title: 'They have plans of their own',
    body: 'Soldiers look for cover, medics run to the wounded, and civilians run from all of it.',
    paragraphs: [
      'Nobody in this game knows where you are until they see or hear you. So stay out of sight, or throw smoke and be gone before it clears.',
      'In Free Mode you choose whose side they are on. Place a Follower to have company, or a bear if the afternoon is too calm.',
      'Would you rather make the cast yourself? The NPC Workshop takes your own model, scales it to the right height and gives it health, equipment and a behaviour.',
    ],
    highlights: [
      'Soldiers, medics, civilians and more',
      'They find their way over stairs and through doors',
      'Wounded soldiers stop and wait for your medical kit',
      'One bear. Keep your distance',
    ],
  },
  {
    id: 'war',
    date: '2026-11-07',
    version: '0.1.6',
    title: 'War comes to Port Ember',
    body: 'Two sides, six places and one town that neither will give up. Choose a class and go.',
    paragraphs: [
      'Harbour, Downtown, Fountain Square, Market, Park and Beach: every place that your side holds brings in points, and the first side with 300 wins. Capturing is quicker with friends, so bring some.',
      'There are five classes, from the medic who keeps everyone going to the engineer who ruins a tank driver’s day. Picked the wrong one? You can change before your next life.',
      'You are never short of company. NPC soldiers fight on both sides, and near your base stand a pickup, an armoured car, a tank, a helicopter and a jet, all waiting for somebody brave.',
    ],
    highlights: [
      'Six places to capture and hold',
      'Five classes with gear of their own',
      'Tanks, helicopters and jets for both sides',
      'Play alone with NPCs, or on a server with others',
    ],
  },
  {
    id: 'studio',
    date: '2026-11-03',
    version: '0.1.5',
    title: 'Make it yourself',
    body: 'The Studio has six workshops for maps, weapons, vehicles, objects, NPCs and rules. You need no code.',
    paragraphs: [
      'Shape an island in the Map Workshop, or turn your own 3D model into a gun, a car or a door that opens. The Logic Workshop builds whole game modes from blocks that click together.',
      'Every workshop lets you try your work in the real game before you share it. And if a change goes wrong, there is always undo.',
      'What you export is a folder, just like the packages that come with the game. Put it where the game looks for packages, restart, and it is there.',
    ],
    highlights: [
      'Six workshops, each with something to start from',
      'Test rooms that run the real game',
      'Plain JavaScript for those who want to go further',
    ],
  },
  {
    id: 'vehicles',
    date: '2026-10-30',
    version: '0.1.4',
    title: 'If it has a seat, you can take it',
    body: 'Cars, tanks, helicopters, jets and boats are ready to go. Bringing them back is up to you.',
    paragraphs: [
      'Walk up to a vehicle, press F, and you are in. The bottom of the screen says how to drive it, and X changes seats, even at full speed.',
      'Wheels have suspension, crashes do damage, and a vehicle that has had enough stays behind as a wreck. Boats sink instead, so know how to swim.',
      'Our tip for new pilots: take off along a street that leads to the sea. Further inland, your wings will find the street lights.',
    ],
    highlights: [
      'Wheels, tracks, rotors, wings and oars',
      'Room for friends, and guns for some of them',
      'Wrecks that smoke where they end up',
    ],
  },
  {
    id: 'combat',
    date: '2026-10-26',
    version: '0.1.3',
    title: 'Mind the wall in front of your gun',
    body: 'Shots leave the muzzle and not the camera. Cover protects you, and it also gets in your way.',
    paragraphs: [
      'If your barrel is behind a wall, the wall gets the bullet. So lean around the corner with Q and E, crouch behind a crate, or lie down and take your time.',
      'It matters where you hit, and what the other one wears there. Armour takes most of a hit until it is used up, and an arc around your crosshair shows where the last shot came from.',
      'Grenades bounce and roll, explosions throw people about, and smoke hides you from players and NPCs alike. The fallen leave what they carried, so go and see what they had.',
    ],
    highlights: [
      'Pistols, rifles, knives, rockets and rocks',
      'Crouch, lie prone and lean',
      'Smoke that NPCs can’t see through either',
      'Search the fallen for ammunition',
    ],
  },
  {
    id: 'port-ember',
    date: '2026-10-22',
    version: '0.1.2',
    title: 'Welcome to Port Ember',
    body: 'Our first town is open. It has towers, a market, a harbour and a beach, and no speed limit.',
    paragraphs: [
      'Walk from the fountain to the market, look up at the towers of Downtown, and end at the beach. Behind the town, the suburbs climb the rise.',
      'The day goes by while you play. When it gets dark, the street lights come on and windows light up all over town.',
      'You can swim, too, but watch your stamina: when it runs out, you drown.',
    ],
    highlights: [
      'A whole town to explore on foot, by car or by boat',
      'Day and night',
      'Graphics presets for fast and slow computers',
    ],
  },
];

export const DEVLOG = {
  _help: 'Generated from tools/assets/menu/devlog.ts. The newest post comes first.',
  formatVersion: 1,
  entries: POSTS,
};
