import { ignored } from "@shared/errors/ignored";
import { decodeUrlPart } from "@shared/links/decode-url-part";
import { githubHtml } from "@shared/markdown/github-html";
import { splitMarkdown } from "@shared/values/markdown-complexity";
import { Paperclip } from "lucide-react";
import { micromark } from "micromark";
import { type MouseEvent, useEffect, useRef } from "react";
import { host } from "../state/host";
import { requireDaemon, runAction } from "../state/store";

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

interface AgentMessageProps {
  readonly text: string;
  /** The chat from whose folder the message shows pictures. Set it once the text is complete. */
  readonly agentId?: string | undefined;
}

export function AgentMessage({ text, agentId }: AgentMessageProps) {
  const message = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!agentId) return;
    for (const image of message.current?.querySelectorAll("img") ?? []) {
      loadPicture(image, agentId).catch(ignored("the browser marks it as missing"));
    }
  });
  const sources = splitMarkdown(text);
  if (!sources) return <p className="whitespace-pre-wrap text-lg wrap-anywhere">{text}</p>;
  return (
    <div
      ref={message}
      // While the reply streams in, each update replaces the whole text, and screen readers would read it all again.
      aria-live={agentId ? undefined : "off"}
      className="markdown text-lg"
      onClickCapture={openLinkOutside}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: micromark escapes raw HTML and drops unsafe link schemes
      dangerouslySetInnerHTML={{ __html: sources.map(renderHtml).join("") }}
    />
  );
}

function renderHtml(source: string): string {
  // A wide table scrolls, and a scrolling region must be reachable by keyboard.
  return micromark(source, githubHtml).replaceAll("<table>", '<table tabindex="0">');
}

async function loadPicture(image: HTMLImageElement, agentId: string): Promise<void> {
  const path = decodeUrlPart(image.getAttribute("src") ?? "") ?? "";
  image.src = (await requireDaemon().fetchPicture(agentId, path)).dataUrl;
}

function openLinkOutside(event: MouseEvent): void {
  const link = event.target instanceof Element && event.target.closest("a");
  if (!link) return;
  event.preventDefault();
  runAction(() => host.invoke("havrel:opener:openUrl", link.getAttribute("href")), "open link");
}
