/*
 * Pictures of the boards, which the canvas shows at a low zoom. Laying out and painting every layer of every board
 * would make each frame slow. The shell renders the pictures one by one and caches them on disk.
 */

import { ASSETS_DIR, assetSource } from "@shared/design/folder-layout";
import type { DesignArtboard, DesignNode } from "@shared/design/types";
import { ignored } from "@shared/errors/ignored";
import { boxesMeet } from "../../model/geometry";
import { boardTree, currentPage, type DesignSession, subscribeToSession } from "../../model/session";
import { createStore, type Store } from "../../model/store";
import { subscribeToZoom, toPageBox } from "../../model/viewport";
import type { Canvas } from "../canvas-state";
import { snapshotKey } from "./snapshot-key";

/** The maximum zoom at which pictures are used. */
const SNAPSHOT_ZOOM = 0.25;
const BOARD_SNAPSHOT_WIDTH = 480;
/** The maximum time in milliseconds for which computing the keys of boards may block the page. */
const MAX_BLOCKING_MS = 8;

interface Snapshot {
  readonly key: string;
  readonly tree: DesignNode;
  readonly tokens: string;
  readonly board: DesignArtboard;
  /**
   * The URL of the picture; null if the board could not be rendered, which is not tried again until the board changes.
   */
  readonly url: string | null;
}

interface SnapshotState {
  /** Whether the pictures on disk have been loaded. */
  readonly isReady: boolean;
  /** The rendered pictures, by board id. */
  readonly snapshots: ReadonlyMap<string, Snapshot>;
}

export interface BoardSnapshots extends Store<SnapshotState> {
  /** Starts rendering missing pictures whenever the canvas needs them. Returns the function that stops this. */
  start(): () => void;
}

/** Whether a board is so small on the screen that its picture does not have to be enlarged. */
export function showsAsSnapshot(width: number, zoom: number, pixelRatio = 1): boolean {
  return zoom <= SNAPSHOT_ZOOM && width * zoom * pixelRatio <= BOARD_SNAPSHOT_WIDTH;
}

/** Whether the zoom is so low that pictures replace the boards. */
export function wantsSnapshots({ bridge, editor, viewport }: DesignSession): boolean {
  return bridge.boardSnapshot !== undefined && viewport.get().zoom <= SNAPSHOT_ZOOM && !editor.get().linksShown;
}

/** Returns the URL of a board's picture, provided that it shows the board's current state. */
export function snapshotUrl(session: DesignSession, { snapshots }: SnapshotState, board: DesignArtboard) {
  const snapshot = snapshots.get(board.id);
  return snapshot && isUpToDate(session, snapshot, board) ? snapshot.url : undefined;
}

function isUpToDate(session: DesignSession, { tree, tokens, board: drawn }: Snapshot, board: DesignArtboard): boolean {
  return (
    tree === boardTree(session, board.id) &&
    tokens === session.document.get().snapshot?.tokens &&
    drawn.width === board.width &&
    drawn.height === board.height &&
    drawn.mode === board.mode
  );
}

export function createBoardSnapshots(canvas: Canvas): BoardSnapshots {
  const { bridge, folder, document, editor, viewport, state } = canvas;
  const store = createStore<SnapshotState>({ isReady: !bridge.boardSnapshotsCached, snapshots: new Map() });
  let isRunning = false;
  let isStopped = false;
  /** The number of times that other programs have changed images of the design. */
  let imageChanges = 0;

  const areWanted = () => !isStopped && wantsSnapshots(canvas);
  const storeSnapshots = (snapshots: readonly Snapshot[]) =>
    store.set({
      snapshots: new Map([...store.get().snapshots, ...snapshots.map((one) => [one.board.id, one] as const)]),
    });

  /** Forgets the pictures of the boards that contain one of the changed images. */
  function forgetOutdated(changedFiles: readonly string[]): void {
    const images = changedFiles.filter((file) => file.startsWith(ASSETS_DIR)).map(assetSource);
    if (images.length === 0) return;
    imageChanges += 1;
    const current = [...store.get().snapshots].filter(([, { key }]) => !images.some((image) => key.includes(image)));
    store.set({ snapshots: new Map(current) });
  }

  async function loadCachedSnapshots(): Promise<void> {
    const { snapshot } = document.get();
    if (!snapshot || !bridge.boardSnapshotsCached) return;
    const { tokens, manifest, artboards } = snapshot;
    const drawable = manifest.pages.flatMap((page) =>
      page.artboards.flatMap((board) => {
        const tree = artboards.get(board.id);
        return tree ? [{ board, tree, tokens }] : [];
      }),
    );
    const keys: string[] = [];
    let since = performance.now();
    for (const { board, tree } of drawable) {
      keys.push(await snapshotKey(board, tree, tokens));
      if (performance.now() - since < MAX_BLOCKING_MS) continue;
      await new Promise((resolve) => setTimeout(resolve));
      since = performance.now();
    }
    const kept = await bridge.boardSnapshotsCached(folder, keys).catch(ignored("they are rendered again"));
    storeSnapshots(
      drawable.flatMap((drawn, index) => {
        const key = keys[index] ?? "";
        const url = kept?.[key];
        return url ? [{ ...drawn, key, url }] : [];
      }),
    );
  }

  /**
   * Returns the next board to render. Boards in view come first; a board in use shows its layers, so its picture can
   * wait.
   */
  function nextBoard(): DesignArtboard | undefined {
    const { snapshots } = store.get();
    const missing = currentPage(canvas)?.artboards.filter((board) => {
      const known = snapshots.get(board.id);
      const isInUse = editor.get().selection?.board === board.id;
      return !isInUse && boardTree(canvas, board.id) && !(known && isUpToDate(canvas, known, board));
    });
    const view = toPageBox({ x: 0, y: 0, ...state.get().size }, viewport.get());
    return missing?.find((board) => boxesMeet(board, view)) ?? missing?.[0];
  }

  async function renderNextBoard(): Promise<boolean> {
    const board = nextBoard();
    const tree = boardTree(canvas, board?.id);
    const tokens = document.get().snapshot?.tokens;
    if (!board || !tree || tokens === undefined || !bridge.boardSnapshot) return false;
    const { boardHtml } = await import("../../export/page-html");
    const { width, height } = board;
    const request = { folder, html: boardHtml(board, tree, tokens), width, height, maxWidth: BOARD_SNAPSHOT_WIDTH };
    const key = await snapshotKey(board, tree, tokens);
    const changesBefore = imageChanges;
    const url = await bridge.boardSnapshot({ ...request, key }).catch(ignored("the board shows its layers", null));
    if (imageChanges === changesBefore) storeSnapshots([{ key, tree, tokens, board, url }]);
    return true;
  }

  async function renderMissingBoards(): Promise<void> {
    if (isRunning || !areWanted() || !document.get().snapshot) return;
    isRunning = true;
    try {
      if (!store.get().isReady) await loadCachedSnapshots();
      store.set({ isReady: true });
      while (areWanted() && (await renderNextBoard()));
    } finally {
      store.set({ isReady: true });
      isRunning = false;
    }
  }

  return {
    ...store,
    start() {
      isStopped = false;
      const startRendering = () =>
        void renderMissingBoards().catch((error) => console.warn("[design] board pictures:", error));
      startRendering();
      const stops = [
        subscribeToSession(canvas, startRendering),
        subscribeToZoom(viewport, startRendering),
        bridge.onChanged((change) => {
          if (change.folder !== folder) return;
          forgetOutdated(change.files);
          startRendering();
        }),
      ];
      return () => {
        isStopped = true;
        for (const stop of stops) stop();
      };
    },
  };
}
