/** Red, green and blue, each up to 255. */
export type Colour = [number, number, number];

/** How a kind of ground looks from above. */
export interface Paint {
  colour: Colour;
  /** How much its lighter spots differ from the darker ones. */
  roughness: number;
}

const fieldRoughness = 70;

const field = (...colour: Colour): Paint => ({ colour, roughness: fieldRoughness });

export const garden = field(112, 128, 78);
export const fields = [
  garden,
  field(88, 112, 62),
  field(134, 138, 92),
  field(158, 124, 94),
  field(168, 152, 112),
  field(98, 124, 70),
  field(140, 116, 88),
  field(80, 104, 58),
];
/** All fields together, where a pixel is larger than one of them. */
export const mixedFields = field(116, 120, 78);
export const bareGround = field(162, 122, 90);
export const youngPasture = field(126, 140, 80);
export const hedge = field(66, 84, 50);
export const track = field(170, 146, 112);
export const yard = field(184, 158, 126);
export const roofs = [field(214, 216, 214), field(176, 98, 72), field(198, 190, 180)];

export const woods: Paint = { colour: [50, 72, 48], roughness: 100 };
export const water: Paint = { colour: [62, 80, 84], roughness: 50 };
export const stream: Paint = { colour: [58, 76, 72], roughness: 60 };
export const road: Paint = { colour: [190, 158, 124], roughness: 60 };
export const street: Paint = { colour: [150, 146, 138], roughness: 40 };
export const sea: Paint = { colour: [24, 52, 84], roughness: 16 };

/** The list repeats after its end. */
export const paintAt = (paints: Paint[], place: number) => paints[Math.floor(place) % paints.length]!;
