import { useMemo } from "react";
import { useDispatch, useStore } from "@/store";
import { useOpenThread } from "../use-open-thread";

/** The actions on a bot's or group chat's threads. The menu omits undefined actions. */
export interface ThreadActions {
  readonly open: (threadId: string) => void;
  readonly rename: (threadId: string, title: string) => void;
  readonly remove: (threadId: string) => void;
  /** Moves the thread to a folder; null removes it from its folder. */
  readonly moveToFolder?: (threadId: string, folderId: string | null) => void;
  /** Archives the thread with this timestamp; null restores it. */
  readonly archive?: (threadId: string, at: number | null) => void;
}

export function useBotThreadActions(botId: string): ThreadActions {
  const dispatch = useDispatch();
  const openThread = useOpenThread();
  return useMemo(
    () => ({
      open: (threadId) => openThread({ botId, threadId }),
      rename: (threadId, title) => dispatch({ type: "renameTask", botId, threadId, title }),
      remove: (threadId) => dispatch({ type: "deleteTask", botId, threadId }),
      moveToFolder: (threadId, projectId) => dispatch({ type: "updateTask", botId, threadId, patch: { projectId } }),
      archive: (threadId, archivedAt) => dispatch({ type: "updateTask", botId, threadId, patch: { archivedAt } }),
    }),
    [dispatch, openThread, botId],
  );
}

export function useGroupThreadActions(groupId: string): ThreadActions {
  const { dispatch, selectThread } = useStore();
  return useMemo(
    () => ({
      open: (threadId) => selectThread({ threadId }),
      rename: (threadId, title) => dispatch({ type: "renameGroupTask", groupId, threadId, title }),
      remove: (threadId) => dispatch({ type: "deleteGroupTask", groupId, threadId }),
    }),
    [dispatch, selectThread, groupId],
  );
}
