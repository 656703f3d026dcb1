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

export const FOCUS_PRESETS = [
  "Email and inbox",
  "Research",
  "Calendar and meetings",
  "Writing",
  "Coding",
  "Spreadsheets and data",
  "Social media",
  "Errands and shopping",
] as const;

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
  return `Let's start with ${first.charAt(0).toLowerCase()}${first.slice(1)}. Here's what I need: `;
}

function focusOf({ focus, ownFocus }: AboutYou): string[] {
  const areas = [...focus, ownFocus].map((area) => area.trim());
  return [...new Set(areas)].filter(Boolean);
}
