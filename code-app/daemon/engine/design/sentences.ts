import type { PromptPicture } from "@shared/design-agent/turns";
import { type Form, form, matchForm } from "@shared/grammar/line-forms";

/** The design step that one line of a message requests. */
export type DesignStep =
  | { readonly does: "edit-design"; readonly edit: DesignEdit; readonly title: string }
  | GenerateImage
  | { readonly does: "show-picture"; readonly path: string }
  | { readonly does: "stay-silent"; readonly seconds: number };

/**
 * An image generation that the editor requested. The image fills the given frame; without one, it is placed on the
 * board.
 */
export interface GenerateImage extends ImagePlace {
  readonly does: "generate-image";
  readonly title: string;
  readonly description: string;
}

export interface ImagePlace {
  /** The file name among the design's assets. */
  readonly file: string;
  readonly boardId: string;
  readonly frameId?: string | undefined;
}

/** Edits that a message can request. Layers and boards are referred to by name, or as "it" for the selection. */
export type DesignEdit =
  | { readonly does: "set-text"; readonly layer: string; readonly text: string }
  | { readonly does: "set-style"; readonly layer: string; readonly property: string; readonly value: string }
  | { readonly does: "add-text"; readonly text: string; readonly layer: string }
  | { readonly does: "remove"; readonly layer: string }
  | { readonly does: "move"; readonly layer: string; readonly into: string }
  | { readonly does: "make-boards"; readonly names: readonly string[] }
  | { readonly does: "move-board"; readonly board: string; readonly x: number; readonly y: number }
  | { readonly does: "remove-board"; readonly board: string }
  | { readonly does: "break-board"; readonly board: string }
  | { readonly does: "set-token"; readonly token: string; readonly value: string }
  /** Requested by the editor, with a picture for each board. */
  | { readonly does: "recreate"; readonly boards: readonly { readonly id: string; readonly picture: PromptPicture }[] }
  | ({ readonly does: "place-image" } & ImagePlace)
  /** Requested by the editor when a board's file is broken. */
  | { readonly does: "repair-board"; readonly id: string; readonly name: string };

type Sentence = DesignEdit | Extract<DesignStep, { does: "show-picture" | "stay-silent" }>;

const FORMS: readonly Form<Sentence>[] = [
  form("set the text of {layer} to {words}", undefined, setText),
  form("set text of {layer} to {words}", undefined, setText),
  form("set token {variable} to {words}", undefined, ({ variable, words }) => ({
    does: "set-token",
    token: variable,
    value: words,
  })),
  form("set the {property} of {layer} to {words}", undefined, setStyle),
  form("set {property} of {layer} to {words}", undefined, setStyle),
  form("add a text {name} to {layer}", undefined, ({ name, layer }) => ({ does: "add-text", text: name, layer })),
  form("remove board {board}", undefined, ({ board }) => ({ does: "remove-board", board })),
  form("remove {layer}", undefined, ({ layer }) => ({ does: "remove", layer })),
  form("move board {board} to {position}", undefined, ({ board, position }) => {
    const [x = 0, y = 0] = position.split(",").map(Number);
    return { does: "move-board", board, x, y };
  }),
  form("move {layer} into {folder}", undefined, ({ layer, folder }) => ({ does: "move", layer, into: folder })),
  form("make boards {lines}", undefined, ({ lines }) => ({ does: "make-boards", names: parseNames(lines) })),
  form("make board {lines}", undefined, ({ lines }) => ({ does: "make-boards", names: parseNames(lines) })),
  form("show the picture {path}", undefined, ({ path }) => ({ does: "show-picture", path })),
  form("stay silent for {count} seconds?", undefined, ({ count }) => ({ does: "stay-silent", seconds: Number(count) })),
  form("break board {board}", undefined, ({ board }) => ({ does: "break-board", board })),
];

/** Example sentences, which the agent lists if it does not understand a message. */
export const DESIGN_EXAMPLES = [
  'set the text of "Title" to "Hello"',
  'set color of "Title" to #ff0000',
  'add a text "Hello" to "Home"',
  'remove "Title"',
  'move "Title" into "Card"',
  'make boards "One", "Two"',
  'move board "One" to 100, 200',
  'remove board "One"',
  "set token --brand to #0000ff",
];

/** Matches punctuation after a quoted value. It must be removed, because the value would otherwise keep its quotes. */
const END_AFTER_QUOTE = /(?<= to (?:"[^"]*"|“[^”]*”|`[^`]*`))[.!?]+$/i;

export function parseDesignStep(line: string): DesignStep | undefined {
  const found = matchForm(FORMS, line.replace(END_AFTER_QUOTE, ""), "loose");
  const meaning = found?.form.meaning(found.slots);
  if (!meaning || meaning.does === "show-picture" || meaning.does === "stay-silent") return meaning;
  return { does: "edit-design", edit: meaning, title: line };
}

function setText({ layer, words }: Record<"layer" | "words", string>): DesignEdit {
  return { does: "set-text", layer, text: words };
}

/** Maps everyday words to CSS properties, because browsers ignore properties such as "weight". */
const CSS_PROPERTIES = new Map([
  ["colour", "color"],
  ["background-colour", "background-color"],
  ["weight", "font-weight"],
  ["radius", "border-radius"],
]);

function setStyle({ property, layer, words }: Record<"property" | "layer" | "words", string>): DesignEdit {
  const name = property.toLowerCase();
  return { does: "set-style", property: CSS_PROPERTIES.get(name) ?? name, layer, value: withoutSentenceEnd(words) };
}

/** Removes the punctuation that ends a sentence, because browsers ignore values such as "red.". */
export function withoutSentenceEnd(words: string): string {
  return words.replace(/(?<![.!?])[.!?]+$/, "");
}

function parseNames(text: string): string[] {
  const quoted = [...text.matchAll(/"([^"]+)"|“([^”]+)”/g)].map(([, straight, curly]) => straight ?? curly ?? "");
  const names = quoted.length > 0 ? quoted : withoutSentenceEnd(text).split(",");
  return names.map((name) => name.trim()).filter(Boolean);
}
