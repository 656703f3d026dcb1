/* Parses the prompts that the design editor generates, and the note that it adds to the user's own prompts. */

import type { PromptPicture } from "@shared/design-agent/turns";
import type { DesignStep } from "./sentences";

/** The selected layers, to which "it" in a prompt refers. */
export interface Selection {
  readonly boardId: string;
  /** The ids of the selected layers; empty if the board itself is selected. */
  readonly layerIds: readonly string[];
}

const SELECTION_NOTE = /\n\n\(Selected in Orvane Design: (.*)\)$/s;
const BOARD_FILE = /\(design\/artboards\/([\w-]+)\.json\)/;
const LAYER_ID = /\(id "([\w-]+)"\)/g;
const GENERATE =
  /^Generate an image with Quarnel: (.+)\nSave it as design\/assets\/([\w-]+\.png)\. Then (?:put it inside the frame ".*" \(id ([\w-]+)\)|place it) on design\/artboards\/([\w-]+)\.json /s;
/**
 * Matches a line of the editor's prompt that names the board created for a picture. The lines are in the order of the
 * pictures.
 */
const BOARD_LINE = /^(?:screen \d+ → )?design\/artboards\/([\w-]+)\.json \("/gm;
const REPAIR = /^The artboard "(.*?)" \(design\/artboards\/([\w-]+)\.json\) doesn't load:/s;

export function splitSelection(prompt: string): { readonly text: string; readonly selection: Selection | undefined } {
  const note = SELECTION_NOTE.exec(prompt);
  const boardId = BOARD_FILE.exec(note?.[1] ?? "")?.[1];
  if (!note || !boardId) return { text: prompt, selection: undefined };
  const layerIds = [...(note[1] ?? "").matchAll(LAYER_ID)].map(([, id = ""]) => id);
  return { text: prompt.slice(0, note.index), selection: { boardId, layerIds } };
}

/** Parses a prompt that the editor itself generated. Returns undefined for prompts written by the user. */
export function parsePagePrompt(prompt: string, pictures: readonly PromptPicture[]): DesignStep | undefined {
  return repairStep(prompt) ?? imageStep(prompt) ?? recreateStep(prompt, pictures);
}

function repairStep(prompt: string): DesignStep | undefined {
  const [, name, id] = REPAIR.exec(prompt) ?? [];
  if (name === undefined || !id) return undefined;
  return { does: "edit-design", edit: { does: "repair-board", name, id }, title: `Repair ${name}` };
}

function imageStep(prompt: string): DesignStep | undefined {
  const [, description, file, frameId, boardId] = GENERATE.exec(prompt) ?? [];
  if (!description || !file || !boardId) return undefined;
  return { does: "generate-image", title: "Generate an image", description, file, frameId, boardId };
}

function recreateStep(prompt: string, pictures: readonly PromptPicture[]): DesignStep | undefined {
  if (!prompt.startsWith("Recreate the attached ")) return undefined;
  const ids = [...prompt.matchAll(BOARD_LINE)].map(([, id = ""]) => id);
  const boards = pictures.flatMap((picture, index) => (ids[index] ? [{ id: ids[index], picture }] : []));
  return { does: "edit-design", edit: { does: "recreate", boards }, title: "Recreate the pictures" };
}

/** Whether the prompt is the editor's reminder after a long silence. */
export function isNudge(prompt: string): boolean {
  return prompt.startsWith("Keep going from where you stopped.");
}

/**
 * Whether the prompt hands a conversation over to code mode. It quotes earlier prompts, which must not be executed
 * again.
 */
export function isHandOver(prompt: string): boolean {
  return prompt.startsWith("I'm working on the design ");
}
