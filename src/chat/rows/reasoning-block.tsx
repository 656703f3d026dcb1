import { Brain, ChevronRight } from "lucide-react";
import { type UIEvent, useLayoutEffect, useRef } from "react";
import { translate } from "@/lib/language/translate";
import type { ToolCall } from "@/lib/records/tool-call";
import { MessageMarkdown } from "@/markdown";
import { ElapsedTimer, Plate } from "@/ui";
import { classNames } from "@/ui/class-names";
import { useExpandedState } from "../messages/use-expanded-state";

/** The bot's reasoning: expanded while it streams and collapsed afterwards, unless the user has toggled it. */
export function ReasoningBlock({ messageId, tool }: { readonly messageId: string; readonly tool: ToolCall }) {
  const isStreaming = tool.ok === undefined;
  const { isOpen = isStreaming, isFound, setOpen } = useExpandedState(messageId);
  const text = tool.output ?? tool.summary ?? "";
  return (
    <div>
      <button
        type="button"
        aria-expanded={isOpen}
        className="flex min-h-control items-center gap-2.5 rounded-sm text-ink-secondary"
        onClick={() => setOpen(!isOpen)}
      >
        <Plate>
          <Brain className="size-3" />
        </Plate>
        <span className={isStreaming ? "shimmering" : "text-ink"}>{headingOf(tool)}</span>
        {isStreaming && tool.startedAt !== undefined && <ElapsedTimer since={tool.startedAt} />}
        <ChevronRight className={classNames("size-3 text-ink-tertiary transition-transform", isOpen && "rotate-90")} />
      </button>
      {isOpen && text && <Thought text={text} isStreaming={isStreaming} isWhole={isFound} />}
    </div>
  );
}

function headingOf({ ok, durationMs }: ToolCall): string {
  if (ok === undefined) return translate("chat.reasoning.thinking");
  if (durationMs === undefined) return translate("chat.reasoning.thought");
  return translate("chat.reasoning.thoughtFor", { seconds: Math.max(1, Math.round(durationMs / 1000)) });
}

interface ThoughtProps {
  readonly text: string;
  readonly isStreaming: boolean;
  /** Shows the whole text, without a scroll bar. */
  readonly isWhole: boolean;
}

/** The reasoning text. It stays scrolled to the bottom until the user scrolls up. */
function Thought({ text, isStreaming, isWhole }: ThoughtProps) {
  const box = useRef<HTMLDivElement>(null);
  const isFollowing = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it must scroll whenever the text grows
  useLayoutEffect(() => {
    if (isStreaming && isFollowing.current && box.current) box.current.scrollTop = box.current.scrollHeight;
  }, [isStreaming, text]);
  const trackScroll = ({ currentTarget: { scrollHeight, clientHeight, scrollTop } }: UIEvent) => {
    isFollowing.current = scrollHeight - clientHeight - scrollTop <= 1;
  };
  return (
    <div
      ref={box}
      aria-live="off"
      className={classNames(
        "mt-1 mb-3 ml-2.25 overflow-y-auto overscroll-contain border-l border-l-(--line) pl-5 text-ink-secondary",
        !isWhole && "max-h-64",
      )}
      onScroll={trackScroll}
    >
      <MessageMarkdown text={text} streaming={isStreaming} />
    </div>
  );
}
