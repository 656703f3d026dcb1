import { ignored } from "@shared/errors/ignored";
import { decodeUrlPart } from "@shared/links/decode-url-part";
import { markdownToHtml } from "@shared/markdown/markdown-to-html";
import { splitMarkdown } from "@shared/values/markdown-complexity";
import { Paperclip } from "lucide-react";
import { type MouseEvent, useEffect, useLayoutEffect, useRef, useState } from "react";
import { host } from "../state/host";
import { OPEN_LINK, requireDaemon, runAction } from "../state/store";
import { updateText } from "./growing-text";

export function UserMessage({ text, files = [] }: { readonly text: string; readonly files?: readonly string[] }) {
  return (
    <div className="mt-3 ml-auto w-fit max-w-[85%] rounded-xl bg-bubble-user px-3.5 py-2 text-lg text-bubble-user-ink wrap-anywhere">
      <p className="whitespace-pre-wrap">{text}</p>
      {files.map((file) => (
        <p key={file} className="mt-1 flex items-center gap-1.5 text-base">
          <Paperclip className="size-3.5" /> {file}
        </p>
      ))}
    </div>
  );
}

/**
 * Matches a last line that is blank or only a dash. While a reply streams in, such a line would add an empty line to a
 * code block, or turn the text before a list into a heading.
 */
const UNFINISHED_LINE_PATTERN = /\n(?:[ \t>]*-)?[ \t]*$/;

interface AgentMessageProps {
  readonly text: string;
  /** The chat from whose folder the message shows pictures. Set it once the text is complete. */
  readonly agentId?: string | undefined;
}

export function AgentMessage({ text, agentId }: AgentMessageProps) {
  const message = useRef<HTMLDivElement>(null);
  const html = splitMarkdown(text.replace(UNFINISHED_LINE_PATTERN, ""))?.map(renderHtml).join("");
  const [firstHtml = ""] = useState(html);
  useLayoutEffect(() => {
    if (message.current && html !== undefined) updateHtml(message.current, html);
  }, [html]);
  useEffect(() => {
    if (!agentId) return;
    for (const image of message.current?.querySelectorAll("img") ?? []) {
      loadPicture(image, agentId).catch(ignored("the browser marks it as missing"));
    }
  });
  if (html === undefined) return <p className="whitespace-pre-wrap text-lg wrap-anywhere">{text}</p>;
  return (
    <div
      ref={message}
      // While the reply streams in, screen readers would read its last paragraph again with each update.
      aria-live={agentId ? undefined : "off"}
      className="markdown text-lg"
      onClickCapture={openLinkOutside}
      // This is only the first content; `updateHtml` applies the changes. If it also added the first content, screen
      // readers would announce a complete reply twice.
      // biome-ignore lint/security/noDangerouslySetInnerHtml: micromark escapes raw HTML and drops unsafe link schemes
      dangerouslySetInnerHTML={{ __html: firstHtml }}
    />
  );
}

function updateHtml(element: HTMLElement, html: string): void {
  const template = document.createElement("template");
  template.innerHTML = html; // Safe, because micromark escapes raw HTML and drops unsafe link schemes.
  updateChildren(element, template.content);
}

/**
 * Changes an element's content only from the first place that differs, also inside a list, a table or code. While a
 * reply streams in, the user can thus select text and click links in the part before.
 */
function updateChildren(element: Element, updated: ParentNode): void {
  const next = [...updated.childNodes];
  const shown = [...element.childNodes];
  let kept = 0;
  while (kept < shown.length && shown[kept]?.isEqualNode(next[kept] ?? null)) kept++;
  const [first, second] = [shown[kept], next[kept]];
  if (first instanceof Text && second instanceof Text) {
    updateText(first, second.data);
    kept++;
  } else if (first instanceof Element && second instanceof Element && hasSameTag(first, second)) {
    updateChildren(first, second);
    kept++;
  }
  for (const node of shown.slice(kept)) node.remove();
  element.append(...next.slice(kept));
}

/** Whether two elements have the same name and attributes. */
function hasSameTag(first: Element, second: Element): boolean {
  return first.cloneNode().isEqualNode(second.cloneNode());
}

function renderHtml(source: string): string {
  // A wide table scrolls, and a scrolling region must be reachable by keyboard.
  return markdownToHtml(source).replaceAll("<table>", '<table tabindex="0">');
}

async function loadPicture(image: HTMLImageElement, agentId: string): Promise<void> {
  const path = decodeUrlPart(image.getAttribute("src") ?? "") ?? "";
  image.src = (await requireDaemon().fetchPicture(agentId, path)).dataUrl;
}

function openLinkOutside(event: MouseEvent): void {
  const link = event.target instanceof Element && event.target.closest("a");
  if (!link) return;
  event.preventDefault();
  runAction(() => host.invoke("havrel:opener:openUrl", link.getAttribute("href")), OPEN_LINK);
}
