import { fnv1a32 } from "@/lib/text/fnv1a32";
import type { BotActivity } from "./bot-activity";
import type { MascotState } from "./states";

/** The accessories that a mascot can wear or hold, as [id, label] in picker order. */
export const MASCOT_PROPS = [
  ["none", "None"],
  ["headset", "Headset"],
  ["magnifier", "Magnifier"],
  ["pocket", "Pen pocket"],
  ["scarf", "Scarf"],
  ["beanie", "Beanie"],
  ["sprout", "Sprout"],
  ["glasses", "Glasses"],
  ["bowtie", "Bow tie"],
  ["crown", "Crown"],
  ["hardhat", "Hard hat"],
  ["gradcap", "Grad cap"],
  ["beret", "Beret"],
  ["partyhat", "Party hat"],
  ["wizard", "Wizard hat"],
  ["bow", "Hair bow"],
  ["flower", "Flower"],
  ["antenna", "Antenna"],
  ["necktie", "Necktie"],
  ["lanyard", "Badge"],
  ["mug", "Coffee mug"],
  ["clipboard", "Clipboard"],
  ["cape", "Cape"],
  ["cap", "Ball cap"],
  ["shades", "Sunglasses"],
  ["star", "Star clip"],
  ["eyestalks", "Eye stalks"],
] as const;

export type MascotProp = (typeof MASCOT_PROPS)[number][0];

/** Accessories that are shown only during an activity and cannot be chosen in the picker. */
type WorkTool = "goggles" | "pencil" | "flask" | "rocket" | "question" | "envelope" | "bandage";

/**
 * The accessory and state that a mascot shows for each activity of its bot. Without `prop`, the mascot keeps its own
 * accessory.
 */
export const ACTIVITY_LOOKS: Readonly<
  Record<BotActivity, { readonly prop?: MascotProp | WorkTool; readonly state: MascotState }>
> = {
  thinking: { prop: "wizard", state: "thinking" },
  reading: { prop: "glasses", state: "searching" },
  searching: { prop: "magnifier", state: "searching" },
  browsing: { prop: "antenna", state: "searching" },
  driving: { prop: "goggles", state: "working" },
  writing: { prop: "pencil", state: "writing" },
  planning: { prop: "clipboard", state: "writing" },
  running: { prop: "hardhat", state: "working" },
  testing: { prop: "flask", state: "curious" },
  deploying: { prop: "rocket", state: "excited" },
  waiting: { prop: "mug", state: "idle" },
  learning: { prop: "gradcap", state: "curious" },
  asking: { prop: "question", state: "listening" },
  talking: { prop: "headset", state: "dictating" },
  emailing: { prop: "envelope", state: "writing" },
  connecting: { prop: "lanyard", state: "working" },
  showing: { prop: "partyhat", state: "proud" },
  recovering: { prop: "bandage", state: "confused" },
  replying: { prop: "pocket", state: "writing" },
  working: { state: "working" },
};

const PROP_IDS = MASCOT_PROPS.map(([id]) => id);

/** The accessories that can be a bot's default: those before "cap". */
const DEFAULT_PROP_PICKS = PROP_IDS.slice(1, PROP_IDS.indexOf("cap"));

/**
 * Returns a bot's default accessory, which is the same on every device. The seed is the bot's id, or its name if it has
 * no id.
 */
export function defaultMascotProp(seed: string): MascotProp {
  return DEFAULT_PROP_PICKS[fnv1a32(seed) % DEFAULT_PROP_PICKS.length] ?? "none";
}
