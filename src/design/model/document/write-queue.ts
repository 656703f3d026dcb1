import type { DesignManifest, DesignNode } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { reasonOf } from "@shared/errors/reason";
import { inOrderOfUse } from "../components/component-graph";
import type { DesignSnapshot, DirtyParts } from "./snapshot";

/**
 * Writes the changed files of a design in the background. A pass writes all parts that are unsaved at its start. At
 * most one pass runs at a time, and at most one is waiting. A part counts as unsaved until its latest value is on disk,
 * and the manifest on disk never lists a board that has no file.
 */
export interface WriteQueue {
  /** Sets the latest snapshot without marking any part as unsaved. */
  setState(snapshot: DesignSnapshot): void;
  change(snapshot: DesignSnapshot, parts: DirtyParts): Promise<void>;
  unsaved(): DirtyParts;
  /** Runs an operation after all passes queued so far. Later passes wait for its end. */
  runBetweenPasses(operation: () => Promise<void>): Promise<void>;
  /** Starts a pass now, without waiting for a retry or for the minimum time between passes. */
  flush(): Promise<void>;
  /**
   * Sends all unsaved writes at once, without waiting for results. It deletes no files, because it cannot know whether
   * the manifest has been written.
   */
  sendUnsaved(): void;
  /** Stops retrying. Passes that are already queued still run. */
  dispose(): void;
  /** Undoes `dispose` and starts a pass. */
  resume(): Promise<void>;
}

interface WriteTarget {
  writeArtboard(id: string, tree: DesignNode): Promise<unknown>;
  deleteArtboard(id: string): Promise<unknown>;
  /**
   * Writes the manifest, but leaves out the boards in `unwritten` that have no file yet. Resolves to whether all boards
   * were included.
   */
  writeManifest(manifest: DesignManifest, unwritten: readonly string[]): Promise<boolean>;
  writeTokens(tokens: string): Promise<unknown>;
}

export interface WriteQueueOptions {
  readonly target: WriteTarget;
  readonly onStatus: (status: { readonly saving: boolean; readonly error: string | null }) => void;
  readonly retryDelays?: readonly number[];
  /** The minimum time between the starts of two passes, in milliseconds. */
  readonly passSpacing?: () => number;
  readonly warn?: (text: string, reason: string) => void;
}

const LONGEST_RETRY_DELAY = 15_000;
const SAVE_RETRY_DELAYS: readonly number[] = [1_000, 2_000, 4_000, 8_000, LONGEST_RETRY_DELAY];

export function createWriteQueue(options: WriteQueueOptions): WriteQueue {
  const { target, onStatus, retryDelays = SAVE_RETRY_DELAYS, passSpacing = () => 0, warn = console.warn } = options;
  const dirty = { boards: new Set<string>(), manifest: false, tokens: false };
  let latest: DesignSnapshot | undefined;
  let tail = Promise.resolve();
  let error: string | null = null;
  let failedPasses = 0;
  let lastPassAt = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isQueued = false;
  let isRunning = false;
  let isDisposed = false;
  /** Set while a pass is running and newer content has been sent by `sendUnsaved`. The pass must not overwrite it. */
  let isOvertaken = false;

  const isDirty = () => dirty.boards.size > 0 || dirty.manifest || dirty.tokens;
  const reportStatus = () => onStatus({ saving: isQueued || isRunning || (isDirty() && error === null), error });

  function markChanged(snapshot: DesignSnapshot, parts: DirtyParts): Promise<void> {
    isDisposed = false;
    latest = snapshot;
    for (const id of parts.boards) dirty.boards.add(id);
    dirty.manifest ||= parts.manifest;
    dirty.tokens ||= parts.tokens;
    const wait = lastPassAt + passSpacing() - performance.now();
    if (wait <= 0) return flush();
    flushAfter(wait);
    reportStatus();
    return tail;
  }

  function flushAfter(delay: number): void {
    clearTimeout(timer);
    timer = setTimeout(flush, delay);
  }

  function flush(): Promise<void> {
    clearTimeout(timer);
    if (isQueued || !isDirty()) return tail;
    isQueued = true;
    reportStatus();
    tail = tail.then(runWritePass);
    return tail;
  }

  async function runWritePass(): Promise<void> {
    isQueued = false;
    isRunning = true;
    isOvertaken = false;
    lastPassAt = performance.now();
    const failure = latest && (await writeDirtyParts(latest));
    isRunning = false;
    if (failure !== undefined) {
      error = failure;
      if (!isDisposed) flushAfter(retryDelays[failedPasses] ?? retryDelays.at(-1) ?? LONGEST_RETRY_DELAY);
      failedPasses += 1;
    } else if (!isDirty()) {
      error = null;
      failedPasses = 0;
    }
    reportStatus();
  }

  /**
   * Writes all unsaved parts and returns the error message of the last failed write. Commits may change `latest` during
   * each `await`.
   */
  async function writeDirtyParts({ artboards, manifest, tokens }: DesignSnapshot): Promise<string | undefined> {
    // Write main components before their instances. Another running app may read the folder during this pass, and would
    // treat an instance that is newer than its main component as edited.
    const ids = inOrderOfUse(artboards, dirty.boards);
    let failure: string | undefined;
    async function tryWrite(write: () => Promise<unknown>): Promise<boolean> {
      if (isOvertaken) return false;
      try {
        await write();
        return true;
      } catch (thrown) {
        failure = reasonOf(thrown);
        return false;
      }
    }

    // Write the tokens before the boards. Another running app could otherwise read a bound text before the new value of
    // its token, and treat the text as an edit that removes the binding.
    if (dirty.tokens && (await tryWrite(() => target.writeTokens(tokens))) && latest?.tokens === tokens) {
      dirty.tokens = false;
    }

    const unwritten: string[] = [];
    for (const id of ids.filter((id) => artboards.has(id))) {
      const tree = artboards.get(id);
      const isWritten = !tree || (await tryWrite(() => target.writeArtboard(id, tree)));
      if (!isWritten) unwritten.push(id);
      else if (latest?.artboards.get(id) === tree) dirty.boards.delete(id);
    }

    let isManifestOnDisk = !dirty.manifest;
    if (dirty.manifest) {
      isManifestOnDisk = await tryWrite(async () => {
        const isWhole = await target.writeManifest(manifest, unwritten);
        if (isWhole && latest?.manifest === manifest) dirty.manifest = false;
      });
    }

    if (isManifestOnDisk) for (const id of ids.filter((id) => !artboards.has(id))) await deleteBoard(id);
    return failure;
  }

  async function deleteBoard(id: string): Promise<void> {
    if (latest?.artboards.has(id)) return; // The deletion was undone during this pass.
    try {
      await target.deleteArtboard(id);
    } catch (thrown) {
      warn("[design] a deleted board's file is still on disk:", reasonOf(thrown));
    }
    if (!latest?.artboards.has(id)) dirty.boards.delete(id);
  }

  function sendUnsaved(): void {
    if (!latest) return;
    const { artboards, manifest, tokens } = latest;
    const writes = dirty.tokens ? [target.writeTokens(tokens)] : [];
    for (const id of inOrderOfUse(artboards, dirty.boards)) {
      const tree = artboards.get(id);
      if (tree) writes.push(target.writeArtboard(id, tree));
    }
    if (dirty.manifest) writes.push(target.writeManifest(manifest, []));
    void Promise.allSettled(writes);
    isOvertaken = true;
    void flush(); // Also write normally, in case the page stays open.
  }

  return {
    change: markChanged,
    sendUnsaved,
    flush,
    setState(snapshot) {
      latest = snapshot;
    },
    unsaved: () => ({ ...dirty, boards: [...dirty.boards] }),
    runBetweenPasses(operation) {
      const result = tail.then(operation);
      tail = result.catch(ignored("the caller gets the error through `result`"));
      return result;
    },
    dispose() {
      isDisposed = true;
      clearTimeout(timer);
    },
    resume() {
      isDisposed = false;
      return flush();
    },
  };
}
