import { memo, type ReactNode } from "react";
import { RequestCard, RuleNote } from "@/agent-requests";
import type { ChatMessage } from "@/lib/records/message";
import { parseTurnError } from "@/lib/turn-errors/error-row";
import { BotScreenImage } from "@/media";
import { Banner } from "@/ui";
import { classNames } from "@/ui/class-names";
import { ReplyText } from "./ReplyText";
import { StepRow } from "./StepRow";
import { UserMessage } from "./UserMessage";

export interface MessageRowProps {
  readonly message: ChatMessage;
  /** Of an edited question, the oldest first. */
  readonly versions?: readonly ChatMessage[];
  readonly botId: string;
  readonly threadId: string;
  readonly isIdle: boolean;
  readonly isGrowing: boolean;
}

/** Steps that follow each other hang together on the bot's line. */
const AFTER_STEP =
  "relative [[data-step]+&]:-mt-3.5 [[data-step]+&]:before:absolute [[data-step]+&]:before:-top-1 [[data-step]+&]:before:left-2.25 [[data-step]+&]:before:h-2 [[data-step]+&]:before:w-px [[data-step]+&]:before:bg-(--line)";

/** One row of a thread. Its message can be found by the id that it carries. */
export const MessageRow = memo(function MessageRow(row: MessageRowProps) {
  const content = viewOf(row);
  if (!content) return null;
  return (
    <div
      data-mid={row.message.id}
      data-step={row.message.kind === "activity" || undefined}
      className={classNames("group/row", row.message.kind === "activity" && AFTER_STEP)}
    >
      {content}
    </div>
  );
});

function viewOf({ message, versions, botId, threadId, isIdle, isGrowing }: MessageRowProps): ReactNode {
  switch (message.kind) {
    case "text": {
      if (message.role === "user") {
        return <UserMessage message={message} versions={versions} botId={botId} threadId={threadId} isIdle={isIdle} />;
      }
      const error = parseTurnError(message);
      if (!error) return <ReplyText threadId={threadId} message={message} isGrowing={isGrowing} />;
      const { headline, detail, next } = error;
      return (
        <Banner details={headline ? detail : undefined}>
          {headline ?? detail}
          {next && <span className="block text-ink-secondary">{next}</span>}
        </Banner>
      );
    }
    case "activity":
      if (message.ruleNote) return <RuleNote note={message.ruleNote} botId={botId} threadId={threadId} />;
      return <StepRow message={message} botId={botId} threadId={threadId} />;
    case "options":
      return <RequestCard message={message} botId={botId} threadId={threadId} />;
    case "screen":
      return <BotScreenImage id={message.id} png={message.png} mime={message.mime} />;
    default:
      return null;
  }
}
