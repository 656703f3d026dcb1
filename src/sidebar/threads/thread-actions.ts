import { useMemo } from "react";
import { useDispatch, useStore } from "@/store";
import { useSidebar } from "../sidebar-context";
import { useOpenThread } from "../use-open-thread";

/** What a person can do with the threads of a bot or a group chat. What is missing is not offered. */
export interface ThreadActions {
  readonly open: (threadId: string) => void;
  readonly rename: (threadId: string, title: string) => void;
  readonly remove: (threadId: string) => void;
  /** Null takes the thread out of its folder. */
  readonly file?: (threadId: string, folderId: string | null) => void;
  /** Null brings the thread back. */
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
      file: (threadId, projectId) => dispatch({ type: "updateTask", botId, threadId, patch: { projectId } }),
      archive: (threadId, archivedAt) => dispatch({ type: "updateTask", botId, threadId, patch: { archivedAt } }),
    }),
    [dispatch, openThread, botId],
  );
}

export function useGroupThreadActions(groupId: string): ThreadActions {
  const store = useStore();
  const { showChat } = useSidebar();
  return useMemo(() => {
    const { dispatch } = store;
    return {
      open(threadId) {
        const isShown = store.state().groups.some((group) => group.id === groupId && group.threadId === threadId);
        dispatch(isShown ? { type: "select", id: groupId } : { type: "switchGroupTask", groupId, threadId });
        showChat();
      },
      rename: (threadId, title) => dispatch({ type: "renameGroupTask", groupId, threadId, title }),
      remove: (threadId) => dispatch({ type: "deleteGroupTask", groupId, threadId }),
    };
  }, [store, showChat, groupId]);
}
