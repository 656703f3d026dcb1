import type { DesignBridge } from "@shared/bridge/design";
import { createBoardSender } from "@shared/design/board-transfer";
import { ASSETS_DIR } from "@shared/design/folder-layout";
import { allArtboards } from "@shared/design/manifest";
import { ignored } from "@shared/errors/ignored";
import { bridgeErrorText } from "@/lib/bridge/bridge-error";
import { withoutBoards } from "../pages";
import type { DesignSelection } from "../selection";
import { createStore, type Store } from "../store";
import { isGestureActive, onGestureEnd, takeUndoStepMark } from "./commit-keys";
import { type DeriveCause, deriveBoards } from "./derive-boards";
import { mergeReloadedDesign, type SharedParts, toSnapshot, untouchedBoards } from "./reload-merge";
import { type DesignSnapshot, dirtyParts, isSameDesign, keepRepairedBoards } from "./snapshot";
import { EMPTY_HISTORY, recordCommit, stepUndoHistory } from "./undo-history";
import { createWriteQueue } from "./write-queue";

export interface DocumentState {
  /** The open design; null until the first load has succeeded. */
  readonly snapshot: DesignSnapshot | null;
  /** The error of the last load or reload. */
  readonly error: string | null;
  readonly saveError: string | null;
  readonly saving: boolean;
  readonly canUndo: boolean;
  readonly canRedo: boolean;
  /**
   * The number of times that the files have been read. It shows whether a change came from another program or from the
   * user.
   */
  readonly reads: number;
}

/**
 * The store of the open design, which is the only place that changes it. There is no save command: every change is
 * written to the folder.
 */
export interface DesignDocumentStore extends Store<DocumentState> {
  /** Loads the design and watches its folder. The returned function stops watching and writes the remaining changes. */
  open(): () => void;
  /**
   * Changes the design. `update` returns the same snapshot if nothing changes. `key` groups commits into undo steps:
   * see `commit-keys.ts`.
   */
  commit(update: (snapshot: DesignSnapshot) => DesignSnapshot, key?: string): void;
  /**
   * Commits a change that may have to be undone. The returned function removes the change without leaving an undo or
   * redo step. If there have been other steps since, it does nothing and returns false.
   */
  commitProvisionally(update: (snapshot: DesignSnapshot) => DesignSnapshot): () => boolean;
  /** Replaces the whole design, as one undo step. */
  restore(snapshot: DesignSnapshot): void;
  undo(): void;
  redo(): void;
  /** Reads the folder again. The changes of other programs become one undo step. */
  reload(): Promise<void>;
  /** Writes all unsaved changes now. The promise resolves even if this fails: check `saveError`. */
  flush(): Promise<void>;
  /** Sends all unsaved changes without waiting for a result. Use this when the page is about to close. */
  sendUnsaved(): void;
}

/** Reads and restores the selection, which is stored with each undo step. */
export interface SelectionAccessor {
  get(): DesignSelection | null;
  set(selection: DesignSelection | null): void;
  /** Like `set`, but also shows the page of the selection, or else one that differs from those in `before`. */
  show(selection: DesignSelection | null, before: DesignSnapshot): void;
}

/**
 * The minimum time between two saves during a drag, in milliseconds. The shell needs longer than a frame to write a
 * large board.
 */
const GESTURE_PASS_SPACING_MS = 250;

const INITIAL_STATE: DocumentState = {
  snapshot: null,
  error: null,
  saveError: null,
  saving: false,
  canUndo: false,
  canRedo: false,
  reads: 0,
};

export function createDocumentStore(
  bridge: DesignBridge,
  folder: string,
  selection: SelectionAccessor,
): DesignDocumentStore {
  const store = createStore(INITIAL_STATE);
  const queue = createWriteQueue({
    target: {
      writeArtboard: createBoardSender((id, delta, revision) => bridge.writeArtboard(folder, id, delta, revision)),
      deleteArtboard: (id) => bridge.deleteArtboard(folder, id),
      async writeManifest(manifest, unwritten) {
        const listed = new Set(saved && allArtboards(saved.manifest).map(({ id }) => id));
        const missing = unwritten.filter((id) => !listed.has(id));
        const writable = { ...manifest, pages: manifest.pages.map((page) => withoutBoards(page, missing)) };
        await bridge.writeManifest(folder, writable);
        saved = saved && { ...saved, manifest: writable };
        return missing.length === 0;
      },
      async writeTokens(tokens) {
        await bridge.writeTokens(folder, tokens);
        saved = saved && { ...saved, tokens };
      },
    },
    onStatus({ saving, error }) {
      store.set({ saving, saveError: error && bridgeErrorText(error) });
      // Reload after a successful save: it may have fixed the cause of a failed reload, and the shell does not report
      // the app's own writes.
      if (!saving && !error && store.get().error) void reload();
    },
    passSpacing: () => (isGestureActive() ? GESTURE_PASS_SPACING_MS : 0),
  });
  let history = EMPTY_HISTORY;
  /** The manifest and tokens as the editor last read or wrote them. */
  let saved: SharedParts | undefined;
  /** The boards with layers whose ids are not in their files yet. */
  const boardsWithNewIds = new Set<string>();

  function publishSnapshot(snapshot: DesignSnapshot, reads = store.get().reads): void {
    store.set({ snapshot, reads, canUndo: history.past.length > 0, canRedo: history.future.length > 0 });
  }

  function commit(update: (snapshot: DesignSnapshot) => DesignSnapshot, cause: DeriveCause, key?: string): void {
    const mark = takeUndoStepMark();
    const previous = store.get().snapshot;
    if (!previous) return;
    const updated = update(previous);
    if (updated === previous) return;
    const next = deriveBoards(previous, updated, cause);
    if (next === previous) return;
    history = recordCommit(history, { snapshot: previous, selection: selection.get() }, { key, mark, now: Date.now() });
    void queue.change(next, dirtyParts(previous, next));
    publishSnapshot(next);
  }

  function stepHistory(from: "past" | "future", restoreSelection: SelectionAccessor["show"]): void {
    const current = store.get().snapshot;
    const stepped = current && stepUndoHistory(history, from, current);
    if (!stepped) return;
    const snapshot = keepRepairedBoards(current, stepped.entry.snapshot);
    history = stepped.history;
    void queue.change(snapshot, dirtyParts(current, snapshot));
    publishSnapshot(snapshot);
    restoreSelection(stepped.entry.selection, current);
  }

  function commitProvisionally(update: (snapshot: DesignSnapshot) => DesignSnapshot): () => boolean {
    const before = history;
    commit(update, "commit");
    const recorded = history;
    return () => {
      if (history !== recorded) return false;
      if (recorded === before) return true; // Nothing has changed.
      stepHistory("past", selection.set);
      history = { ...history, future: [] };
      store.set({ canRedo: false });
      return true;
    };
  }

  /**
   * Reloads the design. No write may run at the same time: it would lack the changes of other programs, and the shell
   * would treat this as an edit that removes them.
   */
  function reload(changedFiles?: readonly string[]): Promise<void> {
    return queue
      .runBetweenPasses(() => readAndMerge(changedFiles))
      .then(
        () => store.set({ error: null }),
        (error: unknown) => store.set({ error: bridgeErrorText(error) }),
      );
  }

  async function readAndMerge(changedFiles?: readonly string[]): Promise<void> {
    const beforeRead = store.get().snapshot;
    // After a failed reload, files that were reported earlier are still unread, so none can be skipped.
    const canSkip = changedFiles && beforeRead && !store.get().error;
    const skipped = canSkip ? untouchedBoards(beforeRead, queue.unsaved(), changedFiles) : undefined;
    const opened = await bridge.open(folder, [...(skipped?.keys() ?? [])]);
    const disk = toSnapshot(opened, skipped);
    for (const id of opened.boardsWithNewIds ?? []) boardsWithNewIds.add(id);

    const latest = store.get().snapshot;
    const unsaved = { ...queue.unsaved(), saved, boardEdits: opened.boardEdits };
    const { snapshot, synced } = mergeReloadedDesign(disk, latest, unsaved);
    saved = disk;

    if (latest && !isSameDesign(latest, snapshot)) {
      const before = { snapshot: latest, selection: selection.get() };
      history = recordCommit(history, before, { mark: "alone", now: Date.now() });
    }
    if (synced.length > 0) void queue.change(snapshot, { boards: synced, manifest: false, tokens: false });
    else queue.setState(snapshot);
    publishSnapshot(snapshot, store.get().reads + 1);
  }

  /**
   * Also saves the ids that layers got when they were read: a prompt names the selected layers by id. They are not
   * saved earlier, because an agent that is still working on the board would have to read it again.
   */
  function flush(): Promise<void> {
    const { snapshot } = store.get();
    const boards = [...boardsWithNewIds].filter((id) => snapshot?.artboards.get(id));
    boardsWithNewIds.clear();
    if (snapshot && boards.length > 0) void queue.change(snapshot, { boards, manifest: false, tokens: false });
    return queue.flush();
  }

  function open(): () => void {
    const stopListening = bridge.onChanged((change) => {
      const files = change.files.filter((file) => file.split("/")[0] !== ASSETS_DIR);
      if (change.folder === folder && files.length > 0) void reload(files);
    });
    const stopFollowingGestures = onGestureEnd(queue.flush);
    bridge.watch(folder).catch(ignored("loading the folder fails too, and that error is shown"));
    void queue.resume();
    void reload();
    return () => {
      stopListening();
      stopFollowingGestures();
      bridge.unwatch().catch(ignored("the next design's watch replaces this one"));
      void queue.flush();
      queue.dispose();
    };
  }

  return {
    get: store.get,
    subscribe: store.subscribe,
    open,
    commit: (update, key) => commit(update, "commit", key),
    commitProvisionally,
    restore: (snapshot) => commit((current) => keepRepairedBoards(current, snapshot), "restore"),
    // Show the page of the change. Otherwise the user would not see that an edit of another page disappears.
    undo: () => stepHistory("past", selection.show),
    redo: () => stepHistory("future", selection.show),
    reload: () => reload(),
    flush,
    sendUnsaved: queue.sendUnsaved,
  };
}
