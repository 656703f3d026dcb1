import { z } from "zod";

/**
 * The relay: the platform runs a room's turns in the bots' own sessions, also while no page is open. A room thread has
 * one run, which the page reads until it has ended.
 */

const lineSchema = z.object({
  id: z.string(),
  /** Null for the user. */
  from: z.object({ bot_id: z.string(), name: z.string() }).nullable(),
  text: z.string(),
  at: z.number(),
});

/** The request that hands a user's message to the relay. */
export const roomRunRequest = z.object({
  room: z.object({ id: z.string(), name: z.string(), bulletin: z.string().catch("") }),
  members: z.array(
    z.object({
      bot_id: z.string(),
      name: z.string(),
      agent: z.string().optional(),
      /** The bot's session in this room thread, if it has one. */
      session_id: z.string().optional(),
      model: z.string().optional(),
      hidden: z.boolean().optional(),
    }),
  ),
  /** A message that arrives twice, by its id, is answered once. */
  message: z.object({ id: z.string().min(1), text: z.string(), at: z.number() }),
  /** The ids of the bots that answer, in order. */
  responders: z.array(z.string()),
  /** The thread's newest messages, sent with the first message that a thread hands over. */
  seed: z.array(lineSchema).optional(),
  relayed_up_to: z.record(z.string(), z.number()).optional(),
});

export type RoomRunRequest = z.infer<typeof roomRunRequest>;
export type RelayedLine = z.infer<typeof lineSchema>;

export const roomRunSchema = z.object({
  thread_id: z.string().catch(""),
  /** The session of each bot in this room thread, by bot id. */
  seats: z.record(z.string(), z.string()).catch({}),
  /** Messages of the relay itself, such as errors. */
  notices: z
    .array(z.object({ id: z.string(), bot_id: z.string().optional(), text: z.string(), at: z.number() }))
    .catch([]),
  speaking: z.object({ bot_id: z.string(), since: z.number() }).nullable().catch(null),
  /** The bots that are still to answer. */
  queued: z.array(z.unknown()).catch([]),
});

export type RoomRun = z.infer<typeof roomRunSchema>;
