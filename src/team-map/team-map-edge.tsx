import { ArrowRight } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { phoneNav } from "@/lib/phone/phone-nav";
import type { Bot } from "@/lib/records/bot";
import { formatClockTime } from "@/lib/time/clock-time";
import { useDispatch } from "@/store";
import { StatusTag } from "@/ui";
import { classNames } from "@/ui/class-names";
import type { BotEdge } from "./model/bot-edges";

interface TeamMapEdgeProps {
  readonly edge: BotEdge;
  readonly bots: readonly Bot[];
}

/** Two bots that work together. Pressing the row opens the conversation. */
export function TeamMapEdge({ edge, bots }: TeamMapEdgeProps) {
  const dispatch = useDispatch();
  const source = bots.find(({ id }) => id === edge.sourceBotId);
  const target = bots.find(({ id }) => id === edge.targetBotId);
  if (!source || !target) return null;
  const openConversation = () => {
    dispatch({ type: "select", id: (edge.state !== "queued" && edge.groupId) || target.id });
    phoneNav.openChat();
  };
  return (
    <button
      type="button"
      className="flex min-h-control w-full items-center gap-2 rounded-md px-2 py-1 text-start -outline-offset-2 transition-colors hover:bg-raised active:bg-raised-hover"
      onClick={openConversation}
    >
      <span className="truncate">{source.name}</span>
      <ArrowRight
        className={classNames(
          "size-3.5 flex-none",
          edge.state === "connected" ? "text-ink-tertiary" : "text-accent-text",
        )}
      />
      <span className="truncate">{target.name}</span>
      {edge.state === "queued" && (
        <span className="max-w-55 shrink-99 truncate text-ink-secondary text-sm">{edge.reason}</span>
      )}
      <span className="ml-auto flex flex-none">
        <EdgeTag edge={edge} />
      </span>
    </button>
  );
}

function EdgeTag({ edge }: Pick<TeamMapEdgeProps, "edge">) {
  if (edge.state === "running") return <StatusTag tone="success">{translate("toolDetail.running")}</StatusTag>;
  if (edge.state === "queued") return <StatusTag tone="warning">{translate("task.queued")}</StatusTag>;
  return <StatusTag>{edge.lastAt ? formatClockTime(edge.lastAt) : translate("connectors.card.connected")}</StatusTag>;
}
