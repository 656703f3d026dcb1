import { z } from "zod";

/**
 * The relay is the part of the platform that runs a room's turns in the bots' own sessions, even while no page is open.
 * Each room thread has one run, and an open page requests its state until the run has ended.
 */

const lineSchema = z.object({
  id: z.string(),
  /** The bot that wrote the message; null for the user. */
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
  /** The user's message. If one with the same id arrives again, it is not answered twice. */
  message: z.object({ id: z.string().min(1), text: z.string(), at: z.number() }),
  /** The ids of the bots that answer, in order. */
  responders: z.array(z.string()),
  /** The newest messages of the thread. They are sent if the relay lacks some of them. */
  seed: z.array(lineSchema).optional(),
  relayed_up_to: z.record(z.string(), z.number()).optional(),
});

export type RoomRunRequest = z.infer<typeof roomRunRequest>;
export type RelayedLine = z.infer<typeof lineSchema>;

export const roomRunSchema = z.object({
  thread_id: z.string().catch(""),
  /** The ids of the bots' sessions in this room thread, by bot id. */
  seats: z.record(z.string(), z.string()).catch({}),
  /** Messages of the relay itself, such as errors. */
  notices: z
    .array(z.object({ id: z.string(), bot_id: z.string().optional(), text: z.string(), at: z.number() }))
    .catch([]),
  speaking: z.object({ bot_id: z.string(), since: z.number() }).nullable().catch(null),
  /** The bots whose turns are still to come. */
  queued: z.array(z.unknown()).catch([]),
});

export type RoomRun = z.infer<typeof roomRunSchema>;
