import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";

/** The props of the thread's controls, in the header as well as in the phone's "More" sheet. */
export interface ThreadToolsProps {
  /** The bot with its current thread's fields applied (see `taskView`). */
  readonly bot: Bot;
  /** The messages of the active branch. */
  readonly transcript: readonly ChatMessage[];
  /** A React key that changes with the open thread. */
  readonly threadKey: number;
  readonly isFindOpen: boolean;
  readonly onFind: () => void;
}
