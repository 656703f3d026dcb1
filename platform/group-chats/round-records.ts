import { z } from "zod";
import type { OpenCollection } from "../records/collection";

const memberSchema = z.object({
  id: z.string(),
  name: z.string(),
  model: z.string().optional(),
  hidden: z.boolean().optional(),
});

/** A message of the conversation. The user's messages have no `botId`. */
const lineSchema = z.object({
  id: z.string(),
  botId: z.string().optional(),
  /** The bot's name at the time. It is used once the bot has left the room. */
  name: z.string().optional(),
  text: z.string(),
  at: z.number(),
  /** The ids of the bots that the user's message addresses. */
  to: z.array(z.string()).optional(),
});

const threadSchema = z.object({
  ownerId: z.string(),
  threadId: z.string(),
  room: z.object({ name: z.string(), bulletin: z.string() }),
  members: z.array(memberSchema),
  /** The session of each bot, by bot id. */
  seats: z.record(z.string(), z.string()),
  /** The newest messages, oldest first. Bots that have not seen them get them with their next prompt. */
  lines: z.array(lineSchema),
  /** The number of messages that each bot has seen, by bot id. Includes the messages dropped from `lines`. */
  seen: z.record(z.string(), z.number()),
  /** The number of lines dropped from the start of `lines`. */
  dropped: z.number(),
  /** The ids of bots with a new session. Their next prompt must contain the conversation so far. */
  catchUpFor: z.array(z.string()),
  notices: z.array(z.object({ id: z.string(), botId: z.string().optional(), text: z.string(), at: z.number() })),
  /**
   * The bot whose turn is running. `isAsked` is set once the bot has received the message: its own conversation then
   * records how the turn ended.
   */
  speaking: z.object({ botId: z.string(), since: z.number(), isAsked: z.boolean() }).nullable(),
  queued: z.array(z.string()),
  /**
   * The ids of the accepted messages, oldest first. They identify messages that are sent again, which must not be
   * answered twice.
   */
  takenIds: z.array(z.string()),
});

/** One thread of a room whose bots take turns on the platform. */
export type RoundThread = Readonly<z.infer<typeof threadSchema>>;
export type RoundMember = RoundThread["members"][number];
export type RoundLine = RoundThread["lines"][number];

const MAX_LINES = 60;
const MAX_NOTICES = 50;
const MAX_TAKEN_IDS = 500;

export interface RoundRecords {
  all(): RoundThread[];
  find(ownerId: string, threadId: string): RoundThread | undefined;
  put(thread: RoundThread): RoundThread;
  change(thread: RoundThread, changes: (current: RoundThread) => Partial<RoundThread>): RoundThread;
}

export function openRoundRecords(records: OpenCollection): RoundRecords {
  const threads = records("room-rounds", threadSchema);
  const idOf = ({ ownerId, threadId }: Pick<RoundThread, "ownerId" | "threadId">) => `${ownerId}/${threadId}`;
  const saveThread = (thread: RoundThread) => {
    const dropped = Math.max(0, thread.lines.length - MAX_LINES);
    const kept = {
      ...thread,
      lines: thread.lines.slice(dropped),
      dropped: thread.dropped + dropped,
      notices: thread.notices.slice(-MAX_NOTICES),
      takenIds: thread.takenIds.slice(-MAX_TAKEN_IDS),
    };
    threads.put(idOf(thread), kept);
    return kept;
  };
  return {
    all: () => threads.values(),
    find: (ownerId, threadId) => threads.get(idOf({ ownerId, threadId })),
    put: saveThread,
    change(thread, changes) {
      const current = threads.get(idOf(thread)) ?? thread;
      return saveThread({ ...current, ...changes(current) });
    },
  };
}
