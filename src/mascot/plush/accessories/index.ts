import type { Accessory } from "./accessory";
import { bowtie, cape, glasses, lanyard, necktie, pocket, scarf, shades } from "./face-and-chest";
import { beanie, beret, cap, crown, gradcap, hardhat, partyhat, wizard } from "./hats";
import { headset } from "./headset";
import { antenna, bandage, bow, eyestalks, flower, goggles, question, sprout, star } from "./headwear";
import { clipboard, envelope, flask, magnifier, mug, pencil, rocket } from "./held-tools";

const ACCESSORIES = {
  headset,
  magnifier,
  pocket,
  scarf,
  beanie,
  sprout,
  glasses,
  bowtie,
  crown,
  hardhat,
  gradcap,
  beret,
  partyhat,
  wizard,
  bow,
  flower,
  antenna,
  necktie,
  lanyard,
  mug,
  clipboard,
  cape,
  cap,
  shades,
  star,
  eyestalks,
  goggles,
  pencil,
  flask,
  rocket,
  question,
  envelope,
  bandage,
} as const satisfies Readonly<Record<string, Accessory>>;

export const ACCESSORY_IDS: readonly string[] = Object.keys(ACCESSORIES);

/** Returns an accessory; undefined for "none" and unknown ids. */
export function findAccessory(id: string): Accessory | undefined {
  return isAccessory(id) ? ACCESSORIES[id] : undefined;
}

function isAccessory(id: string): id is keyof typeof ACCESSORIES {
  return Object.hasOwn(ACCESSORIES, id);
}
