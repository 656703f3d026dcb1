import { currentLanguage, type MessageKey, translate, translateOr } from "@/lib/language/translate";
import { type BlockMarkers, withMarkedBlock, withoutMarkedBlock, withoutMarkers } from "@/lib/soul/marked-block";

/** The user's answers about themselves in the welcome flow. */
export interface AboutYou {
  readonly name: string;
  readonly role: string;
  /** What bots should help with first. */
  readonly focus: readonly string[];
  /** A further area that the user has typed. It counts although it is not in the list. */
  readonly ownFocus: string;
  readonly updates: "" | "short" | "detailed";
}

export const ABOUT_YOU_DEFAULTS: AboutYou = { name: "", role: "", focus: [], ownFocus: "", updates: "" };

const ABOUT_YOU_MARKERS: BlockMarkers = { start: "<!-- about-you -->", end: "<!-- /about-you -->" };

/** In characters. */
export const STANDING_INSTRUCTION_LIMIT = 200;

/** The areas to offer, as the bot's instructions name them, with the keys of their names for the user. */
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

/** The offered areas, followed by the user's own. */
export function offeredFocus({ focus }: AboutYou): readonly string[] {
  return [...FOCUS_PRESETS.keys(), ...focus.filter((area) => !FOCUS_PRESETS.has(area))];
}

/** The name of an area in the current language; the user's own areas stay as typed. */
export function focusLabel(area: string): string {
  return translateOr(FOCUS_PRESETS.get(area), area);
}

const UPDATES_FACTS = {
  "": "",
  short: "They like updates short and to the point.",
  detailed: "They like updates with the full detail.",
} as const;

/** One sentence for the bot per answered question. */
export function aboutYouLines(answers: AboutYou): string[] {
  const name = answers.name.trim();
  const role = answers.role.trim();
  const focus = focusOf(answers).join(", ");
  const facts = [
    name && `Call them ${name}.`,
    role && `They work as: ${role}.`,
    focus && `Help with first: ${focus}.`,
    UPDATES_FACTS[answers.updates],
  ];
  return facts.filter(Boolean);
}

/** What the bot learned, as it tells the user: one sentence per answered question. */
export function learnedFacts(answers: AboutYou): readonly { readonly from: keyof AboutYou; readonly text: string }[] {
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

/** The answers without the one that a fact came from. */
export function withoutAnswer(answers: AboutYou, from: keyof AboutYou): AboutYou {
  return from === "focus" ? { ...answers, focus: [], ownFocus: "" } : { ...answers, [from]: "" };
}

/** The soul with its about-you block replaced by these answers, or undefined if that changes nothing. */
export function withAboutYou(soul: string | undefined, answers: AboutYou): string | undefined {
  const before = soul ?? "";
  const facts = aboutYouLines(answers);
  if (facts.length === 0) {
    const rest = withoutMarkedBlock(before, ABOUT_YOU_MARKERS);
    return rest === before.trim() ? undefined : rest;
  }
  const lines = ["## About the person I work for", ...facts.map((fact) => `- ${fact}`)];
  const after = withMarkedBlock(before, ABOUT_YOU_MARKERS, lines);
  return after === before ? undefined : after;
}

/** The soul with this instruction added, unless its own text already ends with it: a retry must not add it twice. */
export function appendStandingInstruction(soul: string, instruction: string): string {
  const added = withoutMarkers(instruction.trim());
  const ownText = withoutMarkedBlock(soul, ABOUT_YOU_MARKERS);
  if (!added || `\n${ownText}`.endsWith(`\n${added}`)) return soul;
  return [soul.trimEnd(), added].filter(Boolean).join("\n\n");
}

/** The start of a first message, for the user to complete. */
export function starterMessage(answers: AboutYou): string | null {
  const [first] = focusOf(answers);
  if (!first) return null;
  const label = focusLabel(first);
  // German nouns keep their capital.
  const area = currentLanguage() === "de" ? label : label.charAt(0).toLowerCase() + label.slice(1);
  return `${translate("onboarding.learned.starter", { area })} `;
}

function focusOf({ focus, ownFocus }: AboutYou): string[] {
  const areas = [...focus, ownFocus].map((area) => area.trim());
  return [...new Set(areas)].filter(Boolean);
}
