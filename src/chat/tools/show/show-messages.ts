import { z } from "zod";
import type { ShowTheme } from "./show-theme";

export const HTML_SHOW_CHANNEL = "orvane-html-show";

const LONGEST_ADDRESS = 4096;
const LONGEST_PROMPT = 20_000;

const messageSchema = z.discriminatedUnion("type", [
  z.object({ type: z.literal("size"), height: z.number().positive() }),
  z.object({ type: z.literal("pointer") }),
  z.object({
    type: z.literal("open-link"),
    url: z
      .string()
      .max(LONGEST_ADDRESS)
      .regex(/^https?:\/\//i),
  }),
  z.object({
    type: z.literal("prompt"),
    text: z
      .string()
      .max(LONGEST_PROMPT)
      .transform((text) => text.trim())
      .pipe(z.string().min(1)),
  }),
]);

/** What a shown page asks of the app. */
export type HtmlShowFrameMessage = z.infer<typeof messageSchema>;

/** A message of the page that was given this token; nothing for anything else that arrives. */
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
