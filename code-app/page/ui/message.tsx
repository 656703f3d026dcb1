import { ignored } from "@shared/errors/ignored";
import { decodeUrlPart } from "@shared/links/decode-url-part";
import { isMarkdownTooComplex } from "@shared/values/markdown-complexity";
import { Paperclip } from "lucide-react";
import { micromark } from "micromark";
import { gfm, gfmHtml } from "micromark-extension-gfm";
import { type MouseEvent, useEffect, useRef } from "react";
import { host } from "../state/host";
import { runAction } from "../state/store";

const GFM = { extensions: [gfm()], htmlExtensions: [gfmHtml()] };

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
  /** The chat's folder, whose pictures the message shows. Set it once the text is complete. */
  readonly folder?: string | undefined;
}

export function AgentMessage({ text, folder }: AgentMessageProps) {
  const message = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (!folder) return;
    for (const image of message.current?.querySelectorAll("img") ?? []) {
      loadPicture(image, folder).catch(ignored("the browser marks it as missing"));
    }
  });
  if (isMarkdownTooComplex(text)) return <p className="whitespace-pre-wrap text-lg wrap-anywhere">{text}</p>;
  return (
    <div
      ref={message}
      className="markdown text-lg"
      onClickCapture={openLinkOutside}
      // biome-ignore lint/security/noDangerouslySetInnerHtml: micromark escapes raw HTML and drops unsafe link schemes
      dangerouslySetInnerHTML={{ __html: micromark(text, GFM) }}
    />
  );
}

async function loadPicture(image: HTMLImageElement, folder: string): Promise<void> {
  const path = decodeUrlPart(image.getAttribute("src") ?? "");
  image.src = await host.invoke<string>("orvane:chat-picture", folder, path);
}

function openLinkOutside(event: MouseEvent): void {
  const link = event.target instanceof Element && event.target.closest("a");
  if (!link) return;
  event.preventDefault();
  runAction(() => host.invoke("havrel:opener:openUrl", link.getAttribute("href")), "open link");
}
