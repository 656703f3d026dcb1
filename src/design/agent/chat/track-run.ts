import { reapplyBoardEdit } from "@shared/design/canvas-page/layer-changes";
import { MANIFEST_FILE, TOKENS_FILE } from "@shared/design/folder-layout";
import { allArtboards } from "@shared/design/manifest";
import { mergeManifests } from "@shared/design/manifest-merge";
import { isCompleteTokenFile, mergeTokens } from "@shared/design/tokens/token-merge";
import type { DesignManifest, DesignNode } from "@shared/design/types";
import { isDeepEqual } from "@shared/values/deep-equal";
import { onBeforeSignOut } from "@/lib/session/identity";
import { trackBoardBuilds } from "../../model/board-build-states";
import { type DesignSnapshot, mapTrees, withTokens } from "../../model/document/snapshot";
import type { EditorState } from "../../model/editor-store";
import { collectIds, descendantsOf, updateNode, withFields } from "../../model/layer-tree";
import { withoutBoards } from "../../model/pages";
import { isSameTree } from "../review/boards";
import { reviewChanges } from "../review/review-changes";
import { withUserEdits } from "../review/undo-turn";
import type { AgentChat, AgentRun } from "./agent-chat";
import { handleAgentEvent, stopTurn } from "./turns";

const CLOCK_MS = 1_000;

/**
 * Tracks each turn until its end, whether or not its design is open: the agent's messages, and the boards and layers
 * that it changes.
 */
export function trackRuns(chat: AgentChat): void {
  const brokenBoards: BrokenBoards = new Map();
  let followed: string | undefined;
  let stop = () => {};
  chat.agent.subscribe(() => {
    const { run } = chat.agent.get();
    if (run?.request === followed) return;
    followed = run?.request; // Set this first, because `stop` changes the state and thereby calls this listener again.
    stop();
    stop = run ? trackRun(chat, run, brokenBoards) : () => {};
  });
}

/**
 * The boards whose files the agent has made invalid. `read` is the board as the agent had read it, and `own` is the
 * board before the invalid save. The map outlives the turn, because "Fix it" starts another one.
 */
type BrokenBoards = Map<string, readonly [read: DesignNode | null | undefined, own: DesignNode]>;

function trackRun(chat: AgentChat, { before, request }: AgentRun, brokenBoards: BrokenBoards): () => void {
  const { agent, bridge, document, editor } = chat;
  const readProgress = trackBoardBuilds();
  let reads = document.get().reads;
  /** The design after the agent's last save. */
  let saved = document.get().snapshot ?? before;
  /** The design after the last change by the agent or the user. */
  let latest = saved;
  /** The boards as the agent last read or saved them, or as they were at the start. */
  const agentBoards = new Map(saved.artboards);
  let agentManifest = saved.manifest;
  let agentTokens = saved.tokens;
  /** The latest tokens, without those of a file that the agent is still writing. */
  let completeTokens = saved.tokens;
  /** Maps the design before and after each save by the agent to the same design without the agent's changes. */
  const withoutAgent = new WeakMap([[saved, before]]);

  function updateProgress(): void {
    const { snapshot } = document.get();
    const { run } = agent.get();
    if (!snapshot) return;
    const known = withoutAgent.get(snapshot);
    if (document.get().reads !== reads) {
      handleAgentSave(snapshot);
      reads = document.get().reads;
      saved = snapshot;
    } else if (run && known && snapshot !== saved) {
      // The user has undone or redone a save of the agent. This is not an edit that "Undo all" should keep.
      agent.set({ run: { ...run, before: known } });
      saved = snapshot;
    }
    latest = snapshot;
    if (isCompleteTokenFile(snapshot.tokens)) completeTokens = snapshot.tokens;
    // Compare the agent's last save with the design without the agent's changes, so that the user's own edits do not
    // count as progress.
    const own = agent.get().run?.before ?? before;
    const progress = readProgress(own, { ...saved, manifest: snapshot.manifest }, Date.now());
    if (!isDeepEqual(progress, agent.get().progress)) agent.set({ progress });
    showProgress(chat, new Map(progress.boards.map(({ id, state }) => [id, state])));
  }

  /** Handles a save by the agent. The user's edits up to then are treated as if they had been made before the turn. */
  function handleAgentSave(snapshot: DesignSnapshot): void {
    const { run } = agent.get();
    if (run) {
      const own = latest === saved ? run.before : withUserEdits(run.before, { before: saved, after: latest });
      for (const state of [latest, snapshot]) withoutAgent.set(state, own);
      if (own !== run.before) agent.set({ run: { ...run, before: own } });
    }
    restoreUnreadEdits(snapshot);
    const changes = reviewChanges({ before: latest, after: snapshot }).filter(({ kind }) => kind !== "removed");
    const change = changes.findLast(({ node }) => node !== null) ?? changes.at(-1);
    if (change) agent.set({ pointer: { board: change.board, node: change.node } });
  }

  /**
   * Restores the user's edits that the agent has overwritten: it read a file before these edits, and saved the whole
   * file after them.
   */
  function restoreUnreadEdits({ artboards, manifest, tokens }: DesignSnapshot): void {
    const own = latest;
    const merged = manifest === own.manifest ? manifest : withUnreadBoards(manifest, agentManifest, own.manifest);
    if (manifest !== own.manifest) agentManifest = manifest;
    let mergedTokens = tokens;
    if (tokens !== completeTokens && isCompleteTokenFile(tokens)) {
      mergedTokens = withUnreadTokens(tokens, agentTokens, completeTokens);
      agentTokens = tokens;
    }
    const restored = new Map<DesignNode, DesignNode>();
    for (const [id, tree] of artboards) {
      const shown = own.artboards.get(id);
      if (tree === shown) continue;
      const [before, edited] = (shown ? undefined : brokenBoards.get(id)) ?? [agentBoards.get(id), shown];
      if (tree) brokenBoards.delete(id);
      else if (edited) brokenBoards.set(id, [before, edited]);
      agentBoards.set(id, tree);
      const both = tree && before && edited && edited !== before && withUnreadEdits(tree, before, edited);
      if (both && !isSameTree(tree, both)) restored.set(tree, both);
    }
    if (restored.size === 0 && merged === manifest && mergedTokens === tokens) return;
    // The document is still calling its listeners, so commit later.
    queueMicrotask(() =>
      document.commit((current) => {
        const snapshot = current.tokens === tokens ? withTokens(current, mergedTokens) : current;
        const trees = mapTrees(snapshot.artboards, (tree) => restored.get(tree) ?? tree);
        if (merged === manifest || snapshot.manifest !== manifest) return { ...snapshot, artboards: trees };
        const boards = allArtboards(merged).map(
          ({ id }) => [id, (trees.has(id) ? trees : own.artboards).get(id) ?? null] as const,
        );
        return { ...snapshot, manifest: merged, artboards: new Map(boards) };
      }),
    );
  }

  updateProgress();
  const unsubscribe = document.subscribe(updateProgress);
  const unsubscribeFromAgent = bridge.onAgent?.((event) => {
    handleAgentEvent(chat, event);
    if (event.type !== "step" || event.request !== request) return;
    // If the agent now changes what the user has edited before this step, it does so on purpose.
    const board = event.readsFile?.replace(/\.json$/, "") ?? "";
    if (event.readsFile === MANIFEST_FILE) agentManifest = latest.manifest;
    if (event.readsFile === TOKENS_FILE) agentTokens = completeTokens;
    if (agentBoards.has(board)) agentBoards.set(board, latest.artboards.get(board) ?? null);
  });
  const unsubscribeFromSignOut = onBeforeSignOut(async () => stopTurn(chat));
  const clock = setInterval(updateProgress, CLOCK_MS);
  return () => {
    unsubscribe();
    unsubscribeFromAgent?.();
    unsubscribeFromSignOut();
    clearInterval(clock);
    editor.set({ progress: new Map() });
    agent.set({ progress: null, pointer: null });
  };
}

/**
 * Returns a board as the agent has saved it, with the user's edits between the states `before` and `own`. A value that
 * both have changed stays the agent's.
 */
function withUnreadEdits(saved: DesignNode, before: DesignNode, own: DesignNode): DesignNode {
  const [idsBefore, ownIds] = [collectIds(before), collectIds(own)];
  // Keep the agent's version of a layer that the user has added: the agent has saved the layer, so it had read it.
  const readLayers = descendantsOf(saved).filter(({ id }) => ownIds.has(id) && !idsBefore.has(id));
  return readLayers.reduce(
    (merged, layer) => updateNode(merged, layer.id, ({ children }) => withFields(layer, { children })),
    reapplyBoardEdit(own, { before, after: saved }),
  );
}

/** Like `withUnreadEdits`, for the list of pages and boards. */
function withUnreadBoards(saved: DesignManifest, before: DesignManifest, own: DesignManifest): DesignManifest {
  const kept = new Set(allArtboards(own).map(({ id }) => id));
  const deleted = allArtboards(before).flatMap(({ id }) => (kept.has(id) ? [] : id));
  const merged = mergeManifests(before, saved, own);
  if (!allArtboards(merged).some(({ id }) => deleted.includes(id))) return merged;
  return { ...merged, pages: merged.pages.map((page) => withoutBoards(page, deleted)) };
}

/**
 * Like `withUnreadEdits`, for the theme tokens. The inner merge keeps the agent's value of a token that both have
 * changed; the outer one keeps the agent's comments and order.
 */
function withUnreadTokens(saved: string, before: string, own: string): string {
  return mergeTokens(before, mergeTokens(before, saved, own), saved);
}

/** Updates the boards' progress. Keeps the current map if nothing changed, because every board subscribes to it. */
function showProgress({ editor }: AgentChat, progress: EditorState["progress"]): void {
  if (!isDeepEqual([...editor.get().progress], [...progress])) editor.set({ progress });
}
