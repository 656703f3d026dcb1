/* The prompts that the design editor writes itself, and the note that it adds to the user's. */

/** What "it" stands for. */
export interface Selection {
  readonly boardId: string;
  /** Empty if the board itself is selected. */
  readonly layerIds: readonly string[];
}

const SELECTION_NOTE = /\n\n\(Selected in Orvane Design: (.*)\)$/s;
const BOARD_FILE = /\(design\/artboards\/([\w-]+)\.json\)/;
const LAYER_ID = /\(id "([\w-]+)"\)/g;
const REPAIR = /^The artboard "(.*?)" \(design\/artboards\/([\w-]+)\.json\) doesn't load:/s;

export function splitSelection(prompt: string): { readonly text: string; readonly selection: Selection | undefined } {
  const note = SELECTION_NOTE.exec(prompt);
  const boardId = BOARD_FILE.exec(note?.[1] ?? "")?.[1];
  if (!note || !boardId) return { text: prompt, selection: undefined };
  const layerIds = [...(note[1] ?? "").matchAll(LAYER_ID)].map(([, id = ""]) => id);
  return { text: prompt.slice(0, note.index), selection: { boardId, layerIds } };
}

/** The broken board that "Fix it" names. */
export function boardToRepair(prompt: string): { readonly name: string; readonly id: string } | undefined {
  const [, name, id] = REPAIR.exec(prompt) ?? [];
  return name !== undefined && id ? { name, id } : undefined;
}

/** Whether the prompt is a nudge after a long silence. */
export function isNudge(prompt: string): boolean {
  return prompt.startsWith("Keep going from where you stopped.");
}

/** Whether the prompt hands a conversation over to code mode; it quotes earlier prompts, which must not run again. */
export function isHandOver(prompt: string): boolean {
  return prompt.startsWith("I'm working on the design ");
}
