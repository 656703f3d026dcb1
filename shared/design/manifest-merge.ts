import { isDeepEqual } from "../values/deep-equal";
import { allArtboards } from "./manifest";
import type { DesignManifest } from "./types";
import { omitUndefined } from "./values";

/**
 * Merges two versions of the manifest. `base` is the last version that both sides had. The result has the pages and
 * boards of `ours` and those that were added to `theirs`; a field that only `theirs` has changed gets its value from
 * there. Returns `ours` itself if there is nothing to merge.
 */
export function mergeManifests(base: DesignManifest, ours: DesignManifest, theirs: DesignManifest): DesignManifest {
  const [basePages, theirPages] = [indexById(base.pages), indexById(theirs.pages)];
  const [baseBoards, theirBoards] = [indexById(allArtboards(base)), indexById(allArtboards(theirs))];
  const ourBoards = indexById(allArtboards(ours));
  const isAdded = ({ id }: { readonly id: string }) => !baseBoards.has(id) && !ourBoards.has(id);

  const ownPages = ours.pages.map((page) => {
    const theirPage = theirPages.get(page.id);
    const boards = page.artboards.map((board) =>
      mergeFields(baseBoards.get(board.id), board, theirBoards.get(board.id)),
    );
    const artboards = [...boards, ...(theirPage?.artboards ?? []).filter(isAdded)];
    return { ...mergeFields(basePages.get(page.id), page, theirPage), artboards };
  });
  const ourPages = indexById(ours.pages);
  const addedPages = theirs.pages
    .filter(({ id }) => !ourPages.has(id))
    .map((page) => ({ ...page, artboards: page.artboards.filter(isAdded) }))
    .filter(({ id, artboards }) => artboards.length > 0 || !basePages.has(id));
  const merged = { ...mergeFields(base, ours, theirs), pages: [...ownPages, ...addedPages] };
  return isDeepEqual(merged, ours) ? ours : merged;
}

function indexById<Entry extends { readonly id: string }>(entries: readonly Entry[]): ReadonlyMap<string, Entry> {
  return new Map(entries.map((entry) => [entry.id, entry]));
}

/** Takes over the fields that differ between `base` and `theirs`, but not between `base` and `ours`. */
function mergeFields<Entry extends object>(base: Entry | undefined, ours: Entry, theirs: Entry | undefined): Entry {
  if (!base || !theirs) return ours;
  const [before, current, edited] = [base, ours, theirs].map(
    (entry) => new Map<string, unknown>(Object.entries(entry)),
  );
  const changed = Object.keys({ ...base, ...theirs }).filter((name) => {
    const value = before?.get(name);
    return !isDeepEqual(edited?.get(name), value) && isDeepEqual(current?.get(name), value);
  });
  return omitUndefined({ ...ours, ...Object.fromEntries(changed.map((name) => [name, edited?.get(name)])) });
}
