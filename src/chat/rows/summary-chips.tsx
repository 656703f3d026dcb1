import { ListChecks, Shrink } from "lucide-react";
import { translate } from "@/lib/language/translate";
import type { CompactionMessage, DigestMessage } from "@/lib/records/message";
import { Chip } from "@/ui";
import { useChatThread } from "../chat-thread";
import { FoldPill } from "./fold-pill";

/** A one-line summary of a turn's actions. It is hidden if the user has hidden tool calls. */
export function DigestChip({ message }: { readonly message: DigestMessage }) {
  const { showsToolCalls } = useChatThread();
  if (!showsToolCalls) return null;
  return (
    <div title={message.text || translate("chat.digestTitle")} className="w-fit max-w-full">
      <Chip outlined icon={<ListChecks className="size-3.5" />}>
        <span className="truncate">{digestText(message.digest)}</span>
      </Chip>
    </div>
  );
}

export function digestText({
  toolCalls,
  tools = [],
  toolsDropped,
  files,
  memory = [],
}: DigestMessage["digest"]): string {
  const toolCount = toolCalls ?? `${tools.reduce((sum, { count }) => sum + count, 0)}${toolsDropped ? "+" : ""}`;
  const work = files
    ? translate("chat.digestChip", {
        tools: toolCount,
        files: files.changed.length + files.added.length + files.deleted.length + (files.truncated ?? 0),
      })
    : translate("chat.digestChipNoFiles", { tools: toolCount });
  const saved = memory.filter(({ kind }) => kind !== "deleted").length;
  return saved > 0 ? `${work} · ${translate("chat.digestMemory", { count: saved })}` : work;
}

export function CompactionChip({ message }: { readonly message: CompactionMessage }) {
  return (
    <FoldPill
      summary={
        <>
          <Shrink className="size-3.5" />
          {translate("chat.compactionTitle")}
        </>
      }
    >
      {() => (
        <>
          <p className="text-ink-secondary text-sm">{translate("chat.compactionHint")}</p>
          <p className="wrap-break-word whitespace-pre-wrap">{message.compaction.summary}</p>
        </>
      )}
    </FoldPill>
  );
}
