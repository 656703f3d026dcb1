import type { Bot } from "@/lib/records/bot";
import type { AttentionEntry } from "@/lib/threads/thread-entries";
import type { SwitcherThread } from "./thread-search";

export interface ThreadSwitcherProps {
  /** The open thread. */
  readonly threadId: string;
  readonly tasks: readonly SwitcherThread[];
  /** Disables starting a thread and deleting the open one. */
  readonly busy: boolean;
  /** Enables the bot's folders, and lists the threads of other bots that need attention. */
  readonly bot?: Pick<Bot, "id" | "projects">;
  /** Starts a thread. `folderId` is the folder of the open thread, if it is in one. */
  readonly onNew: (folderId: string | undefined) => void;
  readonly onSwitch: (threadId: string) => void;
  readonly onRename: (threadId: string, title: string) => void;
  readonly onDelete: (threadId: string) => void;
  readonly onMove?: (threadId: string, folderId: string | null) => void;
  readonly onAttentionJump?: (entry: AttentionEntry) => void;
}
