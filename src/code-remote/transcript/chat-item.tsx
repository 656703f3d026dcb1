import { Check, Globe } from "lucide-react";
import { type MouseEvent, memo, useMemo } from "react";
import { MessageMarkdown } from "@/markdown";
import { classNames } from "@/ui/class-names";
import type { ChatItemActions } from "./chat-item-actions";
import { IdeFileChip, OpenRow } from "./file-chip";
import { IdeMediaImage, ImageGrid } from "./media-image";
import { isLocalPage, type ReplySegment, splitAgentReply } from "./split-agent-reply";
import type { TranscriptItem } from "./transcript-rows";

interface IdeChatItemProps {
  readonly item: TranscriptItem;
  readonly actions: ChatItemActions;
}

/** An item of the transcript that is not a step of work. */
export const IdeChatItem = memo(function IdeChatItem({ item, actions }: IdeChatItemProps) {
  switch (item.k) {
    case "user":
      return <IdeUserMessage text={item.text} onOpen={actions.onOpen} />;
    case "assistant":
      return <IdeAssistantMessage text={item.text} {...actions} />;
    case "todo":
      return (
        <ul className="flex flex-col gap-1.5">
          {item.items.map(({ text, done }, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a plan may name a step twice
            <li key={index} className="flex items-start gap-2">
              <Check
                role="img"
                aria-label={done ? "Done" : "To do"}
                className={classNames("mt-0.5 size-3.5", done ? "text-success" : "text-ink-tertiary opacity-45")}
              />
              <span className={classNames("wrap-anywhere min-w-0", done && "text-ink-secondary line-through")}>
                {text}
              </span>
            </li>
          ))}
        </ul>
      );
    case "error":
      return <p className="wrap-anywhere whitespace-pre-wrap rounded-lg bg-danger-tint px-3 py-2.5">{item.text}</p>;
    case "note":
      return <p className="wrap-anywhere px-6 text-center text-ink-secondary text-sm">{item.text}</p>;
  }
});

interface IdeUserMessageProps {
  readonly text: string;
  readonly onOpen: ChatItemActions["onOpen"];
}

function IdeUserMessage({ text, onOpen }: IdeUserMessageProps) {
  const { segments } = useMemo(() => splitAgentReply(text), [text]);
  const words = segments
    .map((segment) => (segment.kind === "text" ? segment.text : ""))
    .join("")
    .trim();
  const images = imageSources(segments);
  return (
    <article aria-label="You" className="flex flex-col items-end gap-2">
      {words && <UserBubble text={words} />}
      {images.length > 0 && <ImageGrid sources={images} onOpen={onOpen} className="w-56" />}
    </article>
  );
}

export function UserBubble({ text, className }: { readonly text: string; readonly className?: string }) {
  return (
    <div
      className={classNames(
        "bubble-user wrap-anywhere max-w-[88%] whitespace-pre-wrap rounded-xl bg-bubble-user px-3.5 py-2.25 text-bubble-user-ink text-lg/5.75",
        className,
      )}
    >
      {text}
    </div>
  );
}

function IdeAssistantMessage({ text, onOpen, onOpenFile, onOpenPage }: ChatItemActions & { readonly text: string }) {
  const { segments, files, pages } = useMemo(() => splitAgentReply(text), [text]);
  const images = imageSources(segments);
  const isGrid = images.length > 1;
  /** Without this, a link to a local server of the computer would lead to the phone itself. */
  function openLocalPage(event: MouseEvent) {
    const url = event.target instanceof Element && event.target.closest("a")?.getAttribute("href");
    if (!url || !isLocalPage(url)) return;
    event.preventDefault();
    onOpenPage(url);
  }
  return (
    <article aria-label="Orvane Code" className="flex min-w-0 flex-col gap-3 text-lg" onClickCapture={openLocalPage}>
      {segments.map((segment, index) => {
        // biome-ignore-start lint/suspicious/noArrayIndexKey: segments are identified by position
        if (segment.kind === "text") return <MessageMarkdown key={index} text={segment.text} />;
        return !isGrid && <IdeMediaImage key={index} src={segment.src} alt={segment.alt} onOpen={onOpen} />;
        // biome-ignore-end lint/suspicious/noArrayIndexKey: segments are identified by position
      })}
      {isGrid && <ImageGrid sources={images} onOpen={onOpen} />}
      {files.map((path) => (
        <IdeFileChip key={path} path={path} onOpen={onOpenFile} />
      ))}
      {pages.map((url) => (
        <OpenRow
          key={url}
          icon={<Globe />}
          title="Page on your computer"
          place={url}
          action="Open page"
          onOpen={() => onOpenPage(url)}
        />
      ))}
    </article>
  );
}

function imageSources(segments: readonly ReplySegment[]): readonly string[] {
  return [...new Set(segments.flatMap((segment) => (segment.kind === "image" ? segment.src : [])))];
}
