import { z } from "zod";

/**
 * The state of a web page after a browser tool has run. `browser_open`, `_observe`, `_act`, `_press`, `_scroll`,
 * `_back`, `_switch_tab` and `browser_use_chrome` return it, along with fields of their own.
 */
export const pageObservation = z.looseObject({
  /** The observation's id. `browser_act` needs it together with references from `targets`. */
  observationId: z.string(),
  /** The id of the tab. */
  pageId: z.string(),
  url: z.string(),
  title: z.string(),
  /** The page's controls, as one line of text each; see `parseTarget`. */
  targets: z.array(z.string()),
  pageText: z.string(),
  /** The question of the page's open dialog, whose buttons are the only targets. */
  question: z.string().optional(),
  /** The messages that the page has shown since the last result, and that needed no answer. */
  alerts: z.array(z.string()).optional(),
  /** The downloads since the last result: the path of each saved file, or a sentence about one that is not saved. */
  downloads: z.array(z.string()).optional(),
});

/** A control of a web page, as the browser tools list it. */
export interface PageTarget {
  /** The control's reference, such as "el_3". It is valid only for the observation that lists it. */
  readonly ref: string;
  /** The control's ARIA role, such as "button" or "textbox". */
  readonly role: string;
  readonly label: string;
  readonly value?: string | undefined;
  /** Whether the control appeared since the previous observation. */
  readonly isNew?: boolean | undefined;
  /** Further information about the control, such as "disabled". */
  readonly notes?: readonly string[] | undefined;
}

const TEXT = String.raw`"(?:[^"\\]|\\.)*"`;
const LINE = new RegExp(String.raw`^(\*?)\[(\w+)\] ([\w-]+) (${TEXT})(?: = (${TEXT}))?(?: \((.*)\))?$`);

/** Formats a target for the agent, such as `*[el_3] textbox "City" = "Lis" (required)`. */
export function formatTarget({ ref, role, label, value, isNew, notes = [] }: PageTarget): string {
  const shownValue = value ? ` = ${JSON.stringify(value)}` : "";
  return `${isNew ? "*" : ""}[${ref}] ${role} ${JSON.stringify(label)}${shownValue}${notes.length > 0 ? ` (${notes.join("; ")})` : ""}`;
}

export function parseTarget(line: string): PageTarget | undefined {
  const [, star, ref = "", role = "", label = '""', value, notes] = LINE.exec(line) ?? [];
  if (!ref) return undefined;
  return {
    ref,
    role,
    label: JSON.parse(label),
    value: value && JSON.parse(value),
    isNew: star === "*",
    notes: notes?.split("; "),
  };
}
