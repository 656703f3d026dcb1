import type { DesignSelection } from "../selection";
import { isGestureActive, isGestureKey, type UndoStepMark } from "./commit-keys";
import type { DesignSnapshot } from "./snapshot";

const UNDO_LIMIT = 200;
const COMMIT_MERGE_MS = 800;

export interface UndoEntry {
  readonly snapshot: DesignSnapshot;
  readonly selection: DesignSelection | null;
}

export interface UndoHistory {
  /** The undo steps, with the newest last. The same order applies to `future`. */
  readonly past: readonly UndoEntry[];
  readonly future: readonly UndoEntry[];
  /** The key of the last commit; null if the next commit cannot join it. */
  readonly key: string | null;
  /** The time of the last commit. */
  readonly at: number;
}

export const EMPTY_HISTORY: UndoHistory = { past: [], future: [], key: null, at: 0 };

export interface CommitFacts {
  readonly key?: string;
  readonly mark: UndoStepMark;
  readonly now: number;
}

/** Records a commit. `before` becomes a new undo step, unless the commit joins the last one. */
export function recordCommit(history: UndoHistory, before: UndoEntry, { key, mark, now }: CommitFacts): UndoHistory {
  const joins = !mark && shouldMergeCommit(key, history, now, COMMIT_MERGE_MS, isGestureActive());
  return {
    past: joins ? history.past : [...history.past, before].slice(-UNDO_LIMIT),
    future: [],
    key: mark === "alone" ? null : (key ?? null),
    at: now,
  };
}

function shouldMergeCommit(
  key: string | undefined,
  history: UndoHistory,
  now: number,
  windowMs: number,
  gestureActive = false,
): boolean {
  if (!key || key !== history.key) return false;
  return isGestureKey(key) || gestureActive || now - history.at < windowMs;
}

/** Removes the newest entry from one stack and adds the current snapshot to the other. */
export function stepUndoHistory(
  history: UndoHistory,
  from: "past" | "future",
  current: DesignSnapshot,
): { readonly history: UndoHistory; readonly entry: UndoEntry } | undefined {
  const entry = history[from].at(-1);
  if (!entry) return undefined;
  const to = from === "past" ? "future" : "past";
  const stacks = {
    [from]: history[from].slice(0, -1),
    [to]: [...history[to], { snapshot: current, selection: entry.selection }],
  };
  return { entry, history: { ...history, ...stacks, key: null } };
}
