import { readStoredText, writeStoredText } from "@/lib/storage/stored";
import { createStoredChoice, useStoredChoice } from "@/lib/storage/stored-choice";

/** The rendering style of all mascots. */
export type MascotLook = "flat" | "plush";
export type MascotEyes = "glossy" | "simple";

const MASCOT_LOOK_KEY = "vym-mascot-style";
const MASCOT_EYES_KEY = "orvanebot.mascot-eyes.v1";

const look = createStoredChoice<MascotLook>(MASCOT_LOOK_KEY, ["flat", "plush"]);
const eyes = createStoredChoice<MascotEyes>(MASCOT_EYES_KEY, ["glossy", "simple"]);

migrateLegacyLook();

export function useMascotLook(): MascotLook {
  return useStoredChoice(look);
}

export const setMascotLook: (chosen: MascotLook) => void = look.set;

export function useMascotEyes(): MascotEyes {
  return useStoredChoice(eyes);
}

export const setMascotEyes: (chosen: MascotEyes) => void = eyes.set;

/** Migrates the old per-bot setting: if any bot was plush, the global style becomes plush. */
function migrateLegacyLook(): void {
  if (readStoredText(MASCOT_LOOK_KEY) !== undefined) return;
  if (readStoredText("orvanebot.bots.v1")?.includes('"mascotStyle":"plush"')) writeStoredText(MASCOT_LOOK_KEY, "plush");
}
