import { Brain, MessageCircle } from "lucide-react";
import { stripMarkdown } from "@/lib/conversation/preview-line";
import type { ToolCall } from "@/lib/records/tool-call";
import { portalWording } from "../activity/wording";

const CARD = "portal-rise wrap-anywhere space-y-1 rounded-xl px-3.5 py-2.5 shadow-(--portal-shadow)";
const HEADING = "flex items-center gap-1.5 font-semibold";
/** Only this many characters are processed, which is more than fits into a card. */
const READ_CHARACTERS = 2000;

export function ReplyCard({ botName, reply }: { readonly botName: string; readonly reply: string }) {
  const text = stripMarkdown(reply.slice(0, READ_CHARACTERS))
    .replace(/[*#`_>]/g, "")
    .replace(/^[ \t]*[-•][ \t]+/gm, "")
    .replace(/\s+/g, " ");
  return (
    <div className={`${CARD} w-75 bg-white text-black`}>
      <p className={`${HEADING} text-(--portal-mascot-text)`}>
        <MessageCircle className="size-3.5" />
        {botName}
      </p>
      <p className="line-clamp-4">{portalWording(text.trim())}</p>
    </div>
  );
}

export function ThoughtCard({ tool: { ok, output, summary } }: { readonly tool: ToolCall }) {
  const text = (output || summary || "").slice(0, READ_CHARACTERS).replace(/[*#`_]/g, "");
  return (
    <div className={`${CARD} w-85 bg-(--portal-menu)`}>
      <p className={`${HEADING} text-ink-secondary`}>
        <Brain className="size-3.5" />
        {ok === undefined ? "Thinking…" : "Thought"}
      </p>
      <p className="line-clamp-5">{portalWording(text)}</p>
    </div>
  );
}
