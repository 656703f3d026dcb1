import { z } from "zod";

const NAME_MAX = 120;

const trimmed = z.string().trim();
const time = z.string().refine((text) => !Number.isNaN(Date.parse(text)));
/** The client in which the user chose the place: the desktop app or the web site. */
const source = z.enum(["zoravar", "web"]);

const schema = z.discriminatedUnion("target", [
  z.object({ target: z.literal("cloud"), setAt: time, source }),
  z.object({
    target: z.literal("computer"),
    tunnelId: trimmed.min(1),
    computerName: trimmed.catch("").transform((name) => name.slice(0, NAME_MAX) || "This PC"),
    setAt: time,
    source,
  }),
]);

/**
 * The place where a thread works, as stored in its session's `metadata.execution`, which all of the user's devices
 * share.
 */
export type SessionExecution = z.infer<typeof schema>;

/** Parses the place where a thread works from its session's metadata; undefined if there is no valid one. */
export function parseSessionExecution(metadata: unknown): SessionExecution | undefined {
  return z.object({ execution: schema }).safeParse(metadata).data?.execution;
}
