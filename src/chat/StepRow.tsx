import { Brain, ChevronRight, Wrench, X } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import type { ActivityMessage } from "@/lib/records/message";
import type { ToolCall } from "@/lib/records/tool-call";
import { Banner } from "@/ui";
import { classNames } from "@/ui/class-names";

const ERROR_PREFIX = "error:";

/** A step of the bot: a thought or a tool call. It opens to what went in and what came out. */
export function StepRow({ message: { tool, ruleNote } }: { readonly message: ActivityMessage }) {
  const [isOpen, setOpen] = useState(false);
  if (ruleNote) {
    return (
      <Banner tone="warning" details={ruleNote.detail}>
        {ruleNote.text}
      </Banner>
    );
  }
  if (tool.name.startsWith(ERROR_PREFIX)) return <Banner>{tool.name.slice(ERROR_PREFIX.length).trim()}</Banner>;

  const isFailed = tool.ok === false;
  return (
    <details onToggle={(event) => setOpen(event.currentTarget.open)}>
      <summary className="flex min-h-control w-fit max-w-full list-none items-center gap-2.5 text-ink-secondary">
        <span
          className={classNames(
            "grid size-5 flex-none place-items-center rounded-sm",
            isFailed ? "bg-danger-tint text-danger" : "bg-raised",
          )}
        >
          <StepIcon tool={tool} />
        </span>
        <span className={classNames("flex-none", isFailed ? "text-danger" : "text-ink")}>{labelOf(tool)}</span>
        {tool.summary && <span className="fact truncate">{tool.summary}</span>}
        <ChevronRight className={classNames("size-3 text-ink-tertiary", isOpen && "rotate-90")} />
      </summary>
      {isOpen && (
        <div className="mt-1 mb-3 ml-2.25 flex flex-col gap-2 border-l border-l-(--line) pl-5">
          <StepText text={tool.input} />
          <StepText text={tool.output} />
        </div>
      )}
    </details>
  );
}

function StepText({ text }: { readonly text?: string }) {
  if (!text) return null;
  return (
    <pre className="max-h-80 overflow-auto whitespace-pre-wrap rounded-md bg-inset px-3 py-2 font-mono text-sm">
      {text}
    </pre>
  );
}

function StepIcon({ tool }: { readonly tool: ToolCall }) {
  if (tool.ok === false) return <X className="size-3" />;
  return tool.name === "reasoning" ? <Brain className="size-3" /> : <Wrench className="size-3" />;
}

function labelOf({ name, spoken, ok, durationMs }: ToolCall): string {
  if (name !== "reasoning") return spoken ?? name;
  if (ok === undefined) return translate("chat.reasoning.thinking");
  if (durationMs === undefined) return translate("chat.reasoning.thought");
  return translate("chat.reasoning.thoughtFor", { seconds: Math.max(1, Math.round(durationMs / 1000)) });
}
