import { MAX_GUIDES } from "@shared/design/limits";
import { layoutGridsShown } from "../model/canvas-aids";
import type { Axis } from "../model/geometry";
import { editGuides } from "../model/layout/layout-grid";
import { boardEntry, currentPage, type DesignSession } from "../model/session";
import { patchBoardEntry } from "./commit";
import { showHint } from "./editor";

export function toggleLayoutGrids(session: DesignSession): void {
  const isOn = !layoutGridsShown.isOn();
  layoutGridsShown.set(isOn);
  const hasGrid = currentPage(session)?.artboards.some(({ layoutGrid }) => layoutGrid);
  const shown = hasGrid ? "Layout grids shown" : "Layout grids shown · add one in an artboard's panel";
  showHint(session, isOn ? shown : "Layout grids hidden");
}

/** Moves a board's guide from one offset to another. Without `from`, a guide is added; without `to`, it is removed. */
export function moveGuide(
  session: DesignSession,
  boardId: string,
  axis: Axis,
  from: number | null,
  to: number | null,
): void {
  const board = boardEntry(session, boardId);
  if (!board || from === to) return;
  const index = from === null ? null : (board.guides?.[axis].indexOf(from) ?? null);
  const guides = editGuides(board.guides, axis, index, to);
  if (guides && guides[axis].length > MAX_GUIDES)
    showHint(session, `An artboard holds up to ${MAX_GUIDES} guides each way`);
  else patchBoardEntry(session, boardId, { guides });
}
