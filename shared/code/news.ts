import { z } from "zod";

const MAX_LENGTH = 200;

/** Reduces a text to one line and removes its markdown. */
const line = z.string().transform((text) =>
  text
    .slice(0, 10 * MAX_LENGTH)
    .replace(/[`*#]/g, "")
    .replace(/\s+/g, " ")
    .trim()
    .slice(0, MAX_LENGTH),
);

/**
 * A notification from the code application, for a user who is not looking at it. With a `link`, it reports news of that
 * chat; without one, it reports a failed operation. An empty `body` withdraws the chat's notification, because its
 * request was answered.
 */
export const codeNewsSchema = z.object({
  /** The link that opens the chat. */
  link: z.string().startsWith("orvane-ide://").optional(),
  title: line,
  body: line,
});

export type CodeNews = z.infer<typeof codeNewsSchema>;
