import type { ToolCall } from "@/lib/records/tool-call";
import { jsonRecordOf, textOrUndefined } from "@/lib/tools/json-text";

/** An interactive HTML page from the bot's show tool. */
export interface HtmlShowPage {
  /** The bot's original HTML. */
  readonly html: string;
  readonly title: string;
  /** For example "16:9". */
  readonly aspectRatio?: string;
  /** In CSS pixels. */
  readonly height?: number;
}

const SHOW_TOOL_PATTERN = /^(?:mcp__)?(?:oc[-_])?show(?:[-_]user)?$/i;

const MIN_HEIGHT = 80;
const MAX_HEIGHT = 2000;

/** Parses the page from a call to the show tool. Undefined for other calls and for calls without a live HTML page. */
export function htmlShowPageOf({ name, input }: ToolCall): HtmlShowPage | undefined {
  if (!SHOW_TOOL_PATTERN.test(name)) return undefined;
  const args = jsonRecordOf(input);
  const html = textOrUndefined(args?.content);
  if (args?.livePage !== true || args.type !== "html" || !html?.trim()) return undefined;
  const aspectRatio = textOrUndefined(args.aspect_ratio);
  const { height } = args;
  return {
    html,
    title: textOrUndefined(args.title)?.trim() || "HTML",
    ...(aspectRatio && { aspectRatio }),
    ...(typeof height === "number" && height > 0 && { height: clampFrameHeight(height) }),
  };
}

/** Limits a frame's height, so that a long page does not take over the thread. */
export function clampFrameHeight(height: number): number {
  return Math.min(MAX_HEIGHT, Math.max(MIN_HEIGHT, Math.round(height)));
}
