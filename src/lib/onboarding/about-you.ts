import { z } from "zod";
import { currentLanguage, type MessageKey, translate, translateOr } from "@/lib/language/translate";
import {
  type BlockMarkers,
  markedBlockLines,
  withMarkedBlock,
  withoutMarkedBlock,
  withoutMarkers,
} from "@/lib/soul/marked-block";

export const aboutYouShape = z.object({
  name: z.string(),
  role: z.string(),
  /** The areas that bots should help with first. */
  focus: z.array(z.string()).readonly(),
  /** An area that the user has typed but not added to `focus`. It counts like the others. */
  ownFocus: z.string(),
  updates: z.enum(["", "short", "detailed"]),
});

/** The user's answers about themselves in the welcome flow. */
export type AboutYou = Readonly<z.infer<typeof aboutYouShape>>;

export const ABOUT_YOU_DEFAULTS: AboutYou = { name: "", role: "", focus: [], ownFocus: "", updates: "" };

const ABOUT_YOU_MARKERS: BlockMarkers = { start: "<!-- about-you -->", end: "<!-- /about-you -->" };
const ABOUT_YOU_HEADING = "## About the person I work for";

/** How the sentence about each answer begins in the bot's instructions. */
const FACT_STARTS = {
  name: "Call them ",
  role: "They work as: ",
  focus: "Help with first: ",
  updates: "They like updates ",
} as const;

export type AboutYouQuestion = keyof typeof FACT_STARTS;

/** The maximum length of a standing instruction, in characters. */
export const STANDING_INSTRUCTION_LIMIT = 200;

/** The suggested areas: the English name for the bot's instructions, and the message key of the label for the user. */
const FOCUS_PRESETS: ReadonlyMap<string, MessageKey> = new Map([
  ["Email and inbox", "onboarding.focus.email"],
  ["Research", "onboarding.focus.research"],
  ["Calendar and meetings", "onboarding.focus.calendar"],
  ["Writing", "onboarding.focus.writing"],
  ["Coding", "onboarding.focus.coding"],
  ["Spreadsheets and data", "onboarding.focus.data"],
  ["Social media", "onboarding.focus.social"],
  ["Errands and shopping", "onboarding.focus.errands"],
]);

/** The suggested areas, followed by those that the user has added. */
export function offeredFocus({ focus }: AboutYou): readonly string[] {
  return [...FOCUS_PRESETS.keys(), ...focus.filter((area) => !FOCUS_PRESETS.has(area))];
}

/** The label of an area in the current language. Areas that the user has added stay as typed. */
export function focusLabel(area: string): string {
  return translateOr(FOCUS_PRESETS.get(area), area);
}

const UPDATES_FACTS = {
  "": "",
  short: `${FACT_STARTS.updates}short and to the point.`,
  detailed: `${FACT_STARTS.updates}with the full detail.`,
} as const;

/** Sentences that describe the user to the bot, one per answered question. */
function aboutYouLines(answers: AboutYou): string[] {
  const name = answers.name.trim();
  const role = answers.role.trim();
  const focus = focusOf(answers).join(", ");
  const facts = [
    name && `${FACT_STARTS.name}${name}.`,
    role && `${FACT_STARTS.role}${role}.`,
    focus && `${FACT_STARTS.focus}${focus}.`,
    UPDATES_FACTS[answers.updates],
  ];
  return facts.filter(Boolean);
}

/** What the bot has learned, in sentences for the user: one per answered question. */
export function learnedFacts(answers: AboutYou): readonly { readonly from: AboutYouQuestion; readonly text: string }[] {
  const name = answers.name.trim();
  const role = answers.role.trim();
  const areas = focusOf(answers).map(focusLabel).join(", ");
  const { updates } = answers;
  return [
    { from: "name" as const, text: name && translate("onboarding.learned.name", { name }) },
    { from: "role" as const, text: role && translate("onboarding.learned.role", { role }) },
    { from: "focus" as const, text: areas && translate("onboarding.learned.focus", { areas }) },
    { from: "updates" as const, text: updates && translate(`onboarding.learned.${updates}`) },
  ].filter(({ text }) => text !== "");
}

/** Clears the answer that a learned fact is based on. */
export function withoutAnswer(answers: AboutYou, from: AboutYouQuestion): AboutYou {
  return from === "focus" ? { ...answers, focus: [], ownFocus: "" } : { ...answers, [from]: "" };
}

/** The sentence about one answer in the bot's instructions. Empty without an answer. */
export function aboutYouLine(answers: AboutYou, question: AboutYouQuestion): string {
  return aboutYouLines(answers).find((line) => line.startsWith(FACT_STARTS[question])) ?? "";
}

/**
 * Updates the about-you block of a bot's soul. The welcome appears on each new device, where users may skip questions
 * that they have answered before. The lines about these stay, unless they are in `struckOut`. A block without lines is
 * removed. Returns undefined if the soul would not change.
 */
export function withAboutYou(
  soul: string | undefined,
  answers: AboutYou,
  struckOut: readonly string[] = [],
): string | undefined {
  const before = soul ?? "";
  const facts = aboutYouLines(answers);
  const answered = Object.values(FACT_STARTS).filter((start) => facts.some((fact) => fact.startsWith(start)));
  const outdated = [ABOUT_YOU_HEADING, ...struckOut.map((line) => `- ${line}`)];
  const otherLines = markedBlockLines(before, ABOUT_YOU_MARKERS).filter(
    (line) => line.trim() && !outdated.includes(line) && !answered.some((start) => line.startsWith(`- ${start}`)),
  );
  const lines = [...facts.map((fact) => `- ${fact}`), ...otherLines];
  if (lines.length === 0) return withoutAboutYou(before);
  const after = withMarkedBlock(before, ABOUT_YOU_MARKERS, [ABOUT_YOU_HEADING, ...lines]);
  return after === before ? undefined : after;
}

/** Removes the about-you block from a bot's soul. Returns undefined if there is none. */
export function withoutAboutYou(soul: string): string | undefined {
  const rest = withoutMarkedBlock(soul, ABOUT_YOU_MARKERS);
  return rest === soul.trim() ? undefined : rest;
}

/**
 * Replaces the standing instruction `earlier` in a bot's soul. If the soul does not contain it, appends the new one,
 * unless the soul already ends with it, because a retry must not add it twice.
 */
export function changeStandingInstruction(soul: string, earlier: string, instruction: string): string {
  const changed = withoutMarkers(instruction.trim());
  const paragraphs = soul.trimEnd().split("\n\n");
  const index = earlier ? paragraphs.lastIndexOf(withoutMarkers(earlier)) : -1;
  if (index >= 0) return (changed ? paragraphs.with(index, changed) : paragraphs.toSpliced(index, 1)).join("\n\n");
  const ownText = withoutMarkedBlock(soul, ABOUT_YOU_MARKERS);
  if (!changed || `\n${ownText}`.endsWith(`\n${changed}`)) return soul;
  return [soul.trimEnd(), changed].filter(Boolean).join("\n\n");
}

/** The beginning of a first message, which the user can complete. Null if they have chosen no area. */
export function starterMessage(answers: AboutYou): string | null {
  const [first] = focusOf(answers);
  if (!first) return null;
  const label = focusLabel(first);
  // German nouns are always capitalised.
  const area = currentLanguage() === "de" ? label : label.charAt(0).toLowerCase() + label.slice(1);
  return `${translate("onboarding.learned.starter", { area })} `;
}

function focusOf({ focus, ownFocus }: AboutYou): string[] {
  const areas = [...focus, ownFocus].map((area) => area.trim());
  return [...new Set(areas)].filter(Boolean);
}
