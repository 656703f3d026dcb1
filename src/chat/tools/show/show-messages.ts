import { z } from "zod";
import { indentTagLines } from "@/lib/attachments/attachment-tags";
import type { ShowTheme } from "./show-theme";

export const HTML_SHOW_CHANNEL = "orvane-html-show";

const MAX_URL_LENGTH = 4096;
const MAX_PROMPT_LENGTH = 20_000;

const messageSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("size"), height: z.number().positive() }),
  z.object({ type: z.literal("pointer") }),
  z.object({ type: z.literal("download"), name: z.string(), file: z.instanceof(Blob) }),
  z.object({
    type: z.literal("open-link"),
    url: z
      .string()
      .max(MAX_URL_LENGTH)
      .regex(/^https?:\/\//i),
  }),
  z.object({
    type: z.literal("prompt"),
    text: z
      .string()
      .max(MAX_PROMPT_LENGTH)
      // Turn attachment tags into plain text: with one, the page could send its bot a file that the user has attached
      // for another bot.
      .transform((text) => indentTagLines(text.trim()))
      .pipe(z.string().min(1)),
  }),
]);

/** A message from a framed page to the app. */
export type HtmlShowFrameMessage = z.infer<typeof messageSchema>;

/** Validates a posted message. Returns undefined unless it is well formed and carries this frame's token. */
export function parseHtmlShowMessage(data: unknown, token: string): HtmlShowFrameMessage | undefined {
  const envelope = z.object({ channel: z.literal(HTML_SHOW_CHANNEL), token: z.literal(token) });
  return envelope.safeParse(data).success ? messageSchema.safeParse(data).data : undefined;
}

export function themeMessage(theme: ShowTheme): object {
  return { channel: HTML_SHOW_CHANNEL, type: "theme", ...theme };
}

export function imagesMessage(images: Iterable<readonly [string, string]>): object {
  return { channel: HTML_SHOW_CHANNEL, type: "images", images: Object.fromEntries(images) };
}
