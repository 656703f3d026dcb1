import type { DesignAgentStep } from "@shared/design-agent/turns";
import { countOf } from "@/lib/text/count-of";
import type { TurnChange } from "../review/turn-changes";

const MAX_IMAGES = 6;

/**
 * Extracts the images from a reply, so that they can be shown as cards. The names of image files remain in the text.
 */
export function extractImageRefs(markdown: string): { readonly text: string; readonly refs: readonly string[] } {
  const refs: string[] = [];
  const text = markdown.replace(
    /!\[[^[\]]*\]\(\s*(?:<([^<>]*)>|([^\s()]+))(?:\s+"[^"]*")?\s*\)/g,
    (_match, bracketed?: string, plain?: string) => {
      refs.push(bracketed ?? plain ?? "");
      return "";
    },
  );
  for (const [, name] of text.matchAll(/`([^`\n]+\.(?:png|jpe?g|webp|gif|avif))`/gi)) if (name) refs.push(name);
  return { text, refs: [...new Set(refs)].filter(Boolean).slice(0, MAX_IMAGES) };
}

/** Summarises a turn's steps: the first two in words, and the total number. */
export function stepsSummary(steps: readonly DesignAgentStep[]): string {
  const labels = steps.map(({ label }) => label.replace(/\s+/g, " ").trim()).filter(Boolean);
  const [first, second] = new Set(labels);
  const lowered = second && second.charAt(0).toLowerCase() + second.slice(1);
  return [first, lowered, countOf(steps.length, "step")].filter(Boolean).join(" · ");
}

export function changesSummary(changes: readonly TurnChange[]): string {
  const boards = changes.filter(({ id }) => id).length;
  return boards === 0 ? `${changes[0]?.name ?? "Design"} changed` : `${countOf(boards, "artboard")} changed`;
}

/** Returns the last part of a path or URL, as the image's display name. */
export function imageName(source: string): string {
  if (/^data:/i.test(source)) return "image";
  const last = source.split(/[/\\?#]/).findLast(Boolean) ?? "";
  try {
    return decodeURIComponent(last).slice(0, 80) || "image";
  } catch {
    return last.slice(0, 80);
  }
}
