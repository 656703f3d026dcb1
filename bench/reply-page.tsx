import type { ReactElement } from "react";
import { flushSync } from "react-dom";
import { createRoot } from "react-dom/client";
import Markdown from "react-markdown";
import remarkGfm from "remark-gfm";
import { MessageMarkdown } from "@/markdown";

/** Renders a text that grows in equal steps and returns the script time of each step. */
export type GrowReply = (renderer: "ours" | "plain", text: string, steps: number) => readonly number[];

declare global {
  var growReply: GrowReply;
}

const plugins = [remarkGfm];

const renderers: Readonly<Record<Parameters<GrowReply>[0], (text: string) => ReactElement>> = {
  ours: (text) => <MessageMarkdown text={text} streaming />,
  plain: (text) => <Markdown remarkPlugins={plugins}>{text}</Markdown>,
};

globalThis.growReply = (renderer, text, steps) => {
  const container = document.body.appendChild(document.createElement("div"));
  const root = createRoot(container);
  const times = Array.from({ length: steps }, (_, step) => {
    const startedAt = performance.now();
    flushSync(() => root.render(renderers[renderer](text.slice(0, ((step + 1) * text.length) / steps))));
    return performance.now() - startedAt;
  });
  root.unmount();
  container.remove();
  return times;
};
