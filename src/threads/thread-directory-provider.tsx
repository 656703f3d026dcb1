import { createContext, type ReactNode, useMemo } from "react";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ThreadRef, ThreadTitleEntry } from "@/lib/references/thread-titles";
import { threadTitle } from "@/lib/threads/thread-title";
import { useAppStore, useStore } from "@/store";

/** The threads that `#Title` references can resolve to. */
export interface ThreadDirectory {
  readonly threads: readonly ThreadTitleEntry[];
  /** The bot or room on screen. Its threads take precedence if a title is ambiguous. */
  readonly currentBotId?: string;
  readonly openThread: (thread: ThreadRef) => void;
}

export const ThreadDirectoryContext = createContext<ThreadDirectory>({ threads: [], openThread: () => {} });

/** Provides the threads of all bots and rooms, for resolving thread references in text. */
export function ThreadDirectoryProvider({ children }: { readonly children: ReactNode }) {
  const store = useStore();
  const currentBotId = useAppStore(({ selectedId }) => selectedId);
  // Select a JSON string so that it compares by value: bot records change with every message, titles rarely.
  const titles = useAppStore(serializeTitles);
  const directory = useMemo(() => {
    const threads: readonly ThreadTitleEntry[] = JSON.parse(titles);
    return { threads, currentBotId, openThread: store.revealThread };
  }, [store, titles, currentBotId]);
  return <ThreadDirectoryContext value={directory}>{children}</ThreadDirectoryContext>;
}

function serializeTitles({
  bots,
  groups,
}: {
  readonly bots: readonly Bot[];
  readonly groups: readonly Group[];
}): string {
  const owners = [...bots, ...groups.filter(({ dm }) => !dm)];
  const threads = owners.flatMap(({ id, name, tasks }) =>
    tasks.map((task): ThreadTitleEntry => {
      const { threadId, createdAt } = task;
      return { botId: id, botName: name, threadId, title: threadTitle(task), activeAt: createdAt };
    }),
  );
  return JSON.stringify(threads);
}
