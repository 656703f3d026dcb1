import { createContext, type ReactNode, useMemo } from "react";
import type { Bot } from "@/lib/records/bot";
import type { Group } from "@/lib/records/group";
import type { ThreadRef, ThreadTitleEntry } from "@/lib/references/thread-titles";
import { useAppStore, useStore } from "@/store";

/** The threads that texts can refer to. */
export interface ThreadDirectory {
  readonly threads: readonly ThreadTitleEntry[];
  /** The bot or room on screen: its threads are meant first. */
  readonly currentBotId?: string;
  readonly openThread: (thread: ThreadRef) => void;
}

export const ThreadDirectoryContext = createContext<ThreadDirectory>({ threads: [], openThread: () => {} });

/** Lets every text inside refer to the threads of the person's bots and rooms. */
export function ThreadDirectoryProvider({ children }: { readonly children: ReactNode }) {
  const store = useStore();
  const currentBotId = useAppStore(({ selectedId }) => selectedId);
  // As one text, which stays the same: bots change with every message, titles hardly ever.
  const titles = useAppStore(writtenTitles);
  const directory = useMemo(() => {
    const threads: readonly ThreadTitleEntry[] = JSON.parse(titles);
    return { threads, currentBotId, openThread: store.revealThread };
  }, [store, titles, currentBotId]);
  return <ThreadDirectoryContext value={directory}>{children}</ThreadDirectoryContext>;
}

function writtenTitles({ bots, groups }: { readonly bots: readonly Bot[]; readonly groups: readonly Group[] }): string {
  const owners = [...bots, ...groups.filter(({ dm }) => !dm)];
  const threads = owners.flatMap(({ id, name, tasks }) =>
    tasks.map(({ threadId, title, createdAt }): ThreadTitleEntry => {
      return { botId: id, botName: name, threadId, title, activeAt: createdAt };
    }),
  );
  return JSON.stringify(threads);
}
