import type { ToolCall } from "@/lib/records/tool-call";
import { jsonRecordOf, textIn } from "@/lib/tools/json-text";

/** A live page that a bot shows to the person. */
export interface HtmlShowPage {
  /** As the bot wrote it. */
  readonly html: string;
  readonly title: string;
  /** Such as "16:9". */
  readonly aspectRatio?: string;
  /** In CSS pixels. */
  readonly height?: number;
}

const SHOW_TOOL_PATTERN = /^(?:mcp__)?(?:oc[-_])?show(?:[-_]user)?$/i;

const LEAST_HEIGHT = 80;
const MOST_HEIGHT = 2000;

/** The page of a call of the show tool; nothing when it shows something else. */
export function htmlShowPageOf({ name, input }: ToolCall): HtmlShowPage | undefined {
  if (!SHOW_TOOL_PATTERN.test(name)) return undefined;
  const given = jsonRecordOf(input);
  const html = textIn(given?.content);
  if (given?.livePage !== true || given.type !== "html" || !html?.trim()) return undefined;
  const aspectRatio = textIn(given.aspect_ratio);
  const { height } = given;
  return {
    html,
    title: textIn(given.title)?.trim() || "HTML",
    ...(aspectRatio && { aspectRatio }),
    ...(typeof height === "number" && height > 0 && { height: clampFrameHeight(height) }),
  };
}

/** However long a page is, the thread around it stays readable. */
export function clampFrameHeight(height: number): number {
  return Math.min(MOST_HEIGHT, Math.max(LEAST_HEIGHT, Math.round(height)));
}
