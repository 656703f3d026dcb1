import { reapplyBoardEdit } from "@shared/design/canvas-page/layer-changes";
import { mergeManifests } from "@shared/design/manifest-merge";
import { mergeTokens } from "@shared/design/tokens/token-merge";
import type { DesignManifest, DesignNode, DesignPage } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { type DesignSnapshot, withManifest } from "../../model/document/snapshot";
import { withoutBoards } from "../../model/pages";
import { boardIdsIn, boardNameIn, isSamePlacement, isSameTree, placementsOf } from "./boards";
import { restoreOrder, undoReordering } from "./list-order";

/** The design directly before and directly after a turn of the agent. */
export interface TurnSnapshots {
  readonly before: DesignSnapshot;
  readonly after: DesignSnapshot;
}

/**
 * The result of undoing a turn. If the undo would overwrite the user's own edits, it is refused, and the names of the
 * edited parts are returned.
 */
export type UndoResult =
  | { readonly ok: true; readonly snapshot: DesignSnapshot }
  | { readonly ok: false; readonly changedSince: readonly string[] };

/**
 * The turn that produced a board tree, except for single changes of the turn that the user has undone since. The rest
 * of such a turn can still be undone.
 */
const partlyUndone = new WeakMap<DesignNode, TurnSnapshots>();

/** Call this after one change of a turn was undone, so that the user can still undo the whole turn. */
export function rememberUndoneChange(turn: TurnSnapshots, previous: DesignSnapshot, current: DesignSnapshot): void {
  for (const [id, tree] of current.artboards) {
    const old = previous.artboards.get(id);
    if (!tree || !old || tree === old) continue;
    if (partlyUndone.get(old) === turn || isSameTree(old, turn.after.artboards.get(id))) partlyUndone.set(tree, turn);
  }
}

/** Undoes the changes of a turn and keeps every later edit. Without later edits, the result equals `before`. */
export function undoAgentTurn(current: DesignSnapshot, turn: TurnSnapshots): UndoResult {
  const { before, after } = turn;
  const { changedTrees, placed, pages } = changedParts(turn);

  /** Whether a part that the turn changed has been changed again since, to a new value. */
  const hasConflict = <Part>(read: (snapshot: DesignSnapshot) => Part, isSame: (one: Part, other: Part) => boolean) =>
    !isSame(read(before), read(after)) && !isSame(read(current), read(after)) && !isSame(read(current), read(before));
  const boardName = (id: string) => boardNameIn([current, after, before], id);
  const isPartlyUndone = (tree: DesignNode | null | undefined) => tree && partlyUndone.get(tree) === turn;
  const changedSince = [
    ...changedTrees
      .filter((id) => !isPartlyUndone(current.artboards.get(id)))
      .filter((id) => hasConflict(({ artboards }) => artboards.get(id), isSameTree))
      .map(boardName),
    ...placed
      .filter((id) => hasConflict(({ manifest }) => placementsOf(manifest).get(id), isSamePlacement))
      .map(boardName),
    ...pages
      .filter((id) => hasConflict((snapshot) => pageIn(snapshot, id), isSamePageRecord))
      .map((id) => (pageIn(current, id) ?? pageIn(after, id) ?? pageIn(before, id))?.name ?? "A page"),
    ...(hasConflict(({ tokens }) => tokens, Object.is) ? ["Theme tokens"] : []),
    ...(hasConflict(({ manifest }) => manifest.name, Object.is) ? ["The design's name"] : []),
  ];
  if (changedSince.length > 0) return { ok: false, changedSince: [...new Set(changedSince)] };
  return { ok: true, snapshot: withoutTurn(current, turn) };
}

/** Returns the ids of the boards and pages that the turn changed. */
function changedParts({ before, after }: TurnSnapshots) {
  const ids = boardIdsIn([before, after]);
  const placesBefore = placementsOf(before.manifest);
  const placesAfter = placementsOf(after.manifest);
  const pageIds = new Set([...before.manifest.pages, ...after.manifest.pages].map(({ id }) => id));
  return {
    changedTrees: ids.filter((id) => !isSameTree(before.artboards.get(id), after.artboards.get(id))),
    placed: ids.filter((id) => !isSamePlacement(placesBefore.get(id), placesAfter.get(id))),
    pages: [...pageIds].filter((id) => !isSamePageRecord(pageIn(before, id), pageIn(after, id))),
  };
}

/** Restores every part that the turn changed, even if it was changed again later. */
function withoutTurn(current: DesignSnapshot, turn: TurnSnapshots): DesignSnapshot {
  const { before, after } = turn;
  const { changedTrees, placed, pages } = changedParts(turn);
  const artboards = new Map(current.artboards);
  const errors = new Map(current.errors);
  for (const id of changedTrees) {
    setOrDelete(artboards, id, before.artboards.get(id));
    setOrDelete(errors, id, before.errors.get(id));
  }
  return withManifest(
    { artboards, errors, manifest: current.manifest, tokens: undoneValue(current, before, after, "tokens") },
    {
      ...current.manifest,
      name: undoneValue(current.manifest, before.manifest, after.manifest, "name"),
      pages: undoPages(current.manifest, before.manifest, after.manifest, new Set(placed), new Set(pages)),
    },
  );
}

/** Applies the user's edits during a turn to `design`, which does not contain the agent's changes. */
export function withUserEdits(design: DesignSnapshot, { before, after }: TurnSnapshots): DesignSnapshot {
  const undone = withoutTurn(after, { before: design, after: before });
  const manifest = mergeManifests(
    before.manifest,
    { ...undone.manifest, pages: pagesWithUserEdits(undone, before, after) },
    after.manifest,
  );
  const placed = placementsOf(manifest);
  const artboards = new Map([...undone.artboards].filter(([id]) => placed.has(id)));
  // Boards that both the user and the agent have changed are merged layer by layer.
  for (const [id, tree] of after.artboards) {
    const [old, own] = [before.artboards.get(id), design.artboards.get(id)];
    if (tree && old && own && tree !== old && own !== old) {
      artboards.set(id, reapplyBoardEdit(own, { before: old, after: tree }));
    }
  }
  return { ...undone, artboards, manifest, tokens: mergeTokens(before.tokens, after.tokens, design.tokens) };
}

/**
 * Returns the pages of `undone` with the user's edits of boards and pages that the agent has changed too. If both have
 * changed the same field or the page of a board, the user's value is kept, and so is the deletion of a board.
 */
function pagesWithUserEdits(
  undone: DesignSnapshot,
  before: DesignSnapshot,
  after: DesignSnapshot,
): readonly DesignPage[] {
  const merged = mergeManifests(before.manifest, after.manifest, undone.manifest);
  const boards = [...placementsOf(undone.manifest)].map(([id, { pageId, entry }]) => {
    const [from, to] = [before, after].map(({ manifest }) => placementsOf(manifest).get(id)?.pageId);
    const isUsers = from !== to && (to === undefined || hasPage(undone.manifest, to));
    return { pageId: isUsers ? to : pageId, entry: placementsOf(merged).get(id)?.entry ?? entry };
  });
  return undone.manifest.pages.map((page) => ({
    ...(merged.pages.find(({ id }) => id === page.id) ?? page),
    artboards: boards.filter(({ pageId }) => pageId === page.id).map(({ entry }) => entry),
  }));
}

export function cantUndoTurnMessage(changedSince: readonly string[]): string {
  const names = changedSince.map((name) => `"${name}"`);
  const list = names.length > 1 ? `${names.slice(0, -1).join(", ")} and ${names.at(-1)}` : (names[0] ?? "");
  const verb = names.length === 1 ? "has" : "have";
  return `Can't undo this turn: ${list} ${verb} changed since. Undo those changes first, or keep this turn.`;
}

function undoPages(
  current: DesignManifest,
  before: DesignManifest,
  after: DesignManifest,
  placed: ReadonlySet<string>,
  changedPages: ReadonlySet<string>,
): readonly DesignPage[] {
  const placesBefore = placementsOf(before);
  const pageBefore = (id: string) => before.pages.find((page) => page.id === id);
  const pageAfter = (id: string) => after.pages.find((page) => page.id === id);
  const added = [...placed].filter((id) => !placesBefore.has(id));

  const emptied = current.pages.map((page) => {
    const record = changedPages.has(page.id) ? pageBefore(page.id) : undefined;
    const { artboards } = withoutBoards(page, [...placed]);
    return { ...(record ?? withoutBoards(page, added)), artboards };
  });
  const kept = emptied.filter(({ id, artboards }) => pageBefore(id) || !pageAfter(id) || artboards.length > 0);
  const missing = new Set(
    before.pages.flatMap(({ id }) => (changedPages.has(id) && !hasPage(current, id) ? [id] : [])),
  );
  const restored = restoreOrder(
    undoReordering(kept, before.pages, after.pages),
    missing,
    before.pages.map((page) => ({ ...page, artboards: [] })),
  );
  const pages = restored.length > 0 ? restored : emptied.slice(0, 1);

  // If the user has deleted a page since, its boards are restored to the first page.
  const orphanedBoards = [...placed].flatMap((id) => {
    const place = placesBefore.get(id);
    return place && !pages.some((page) => page.id === place.pageId) ? [place.entry] : [];
  });

  return pages.map((page, index) => {
    const ordered = undoReordering(
      page.artboards,
      pageBefore(page.id)?.artboards ?? [],
      pageAfter(page.id)?.artboards ?? [],
    );
    const own = restoreOrder(ordered, placed, pageBefore(page.id)?.artboards ?? []);
    return { ...page, artboards: index === 0 ? [...own, ...orphanedBoards] : own };
  });
}

function undoneValue<Key extends string>(
  current: Readonly<Record<Key, string>>,
  before: Readonly<Record<Key, string>>,
  after: Readonly<Record<Key, string>>,
  key: Key,
): string {
  return before[key] === after[key] ? current[key] : before[key];
}

function pageIn({ manifest }: DesignSnapshot, id: string): DesignPage | undefined {
  return manifest.pages.find((page) => page.id === id);
}

function hasPage({ pages }: DesignManifest, id: string): boolean {
  return pages.some((page) => page.id === id);
}

/** Compares two pages, ignoring their boards. */
function isSamePageRecord(one: DesignPage | undefined, other: DesignPage | undefined): boolean {
  return isDeepEqual(one && { ...one, artboards: null }, other && { ...other, artboards: null });
}

function setOrDelete<Value>(map: Map<string, Value>, key: string, value: Value | undefined): void {
  if (value === undefined) map.delete(key);
  else map.set(key, value);
}
