import { normalizeSpans, spansText, textRuns } from "@shared/design/spans";
import type { DesignNode, DesignSpan } from "@shared/design/types";
import { z } from "zod";
import { keepInput, readKeptInput } from "@/lib/drafts/kept-input";
import { findNode } from "../model/layer-tree";
import type { LayerRef } from "../model/selection";
import { boardTree, type DesignSession } from "../model/session";
import { setTextRuns, showLostText } from "./edit-text";

/*
 * The document changes only when the in-place editing of a text ends. Until then, the browser stores the typed text, so
 * that it survives a crash.
 */

const typedShape = z.object({
  board: z.string(),
  node: z.string(),
  /** The layer's text when editing started. */
  before: z.string(),
  text: z.string(),
  spans: z.unknown(),
});

export function keepTypedText(
  { folder }: DesignSession,
  target: LayerRef,
  layer: DesignNode,
  spans: readonly DesignSpan[],
): void {
  const typed: z.infer<typeof typedShape> = { ...target, before: textOf(layer), text: spansText(spans), spans };
  keepInput(inputId(folder), typed);
}

export function discardTypedText({ folder }: DesignSession): void {
  keepInput(inputId(folder), undefined);
}

/** Saves the text that the user was typing when the browser crashed. Call it once the design is loaded. */
export function restoreTypedText(session: DesignSession): void {
  const typed = readKeptInput(inputId(session.folder), typedShape);
  if (!typed) return;
  const { board, node, before, text, spans } = typed;
  const tree = boardTree(session, board);
  const layer = tree && findNode(tree, node);
  if (layer && textOf(layer) !== before) {
    if (textOf(layer) !== text) showLostText("The text that you were editing has changed. Yours was:", text);
  } else {
    setTextRuns(session, { board, node }, normalizeSpans(spans, text)?.spans ?? [{ text }]);
  }
  discardTypedText(session);
}

function textOf(layer: DesignNode): string {
  return spansText(textRuns(layer));
}

function inputId(folder: string): string {
  return `typed text of ${folder}`;
}
