import type { ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import type { ChatMessage, MessageSender } from "@/lib/records/message";
import { BotAvatar } from "@/mascot";
import { useStore } from "@/store";
import { FoldPill } from "./fold-pill";
import { answersOf } from "./transcript-rows";

const MAX_FACES = 4;

export interface BotExchangeProps {
  readonly messages: readonly ChatMessage[];
  readonly forceOpen: boolean;
  /** Renders the expanded rows. */
  readonly children: () => ReactNode;
}

/** The messages that the bots of a group chat sent to each other, collapsed into one line. */
export function BotExchangeToggle({ messages, forceOpen, children }: BotExchangeProps) {
  const { state } = useStore();
  const { bots } = state();
  const senders = new Map<string, MessageSender>();
  for (const { from } of messages) if (from && !senders.has(from.botId)) senders.set(from.botId, from);
  return (
    <FoldPill
      forceOpen={forceOpen}
      summary={
        <>
          <span className="flex flex-none -space-x-1.5">
            {[...senders.values()].slice(0, MAX_FACES).map((sender) => {
              const member = bots.find(({ id }) => id === sender.botId);
              const state = member?.mascotExpression ?? "happy";
              return (
                <BotAvatar
                  key={sender.botId}
                  bot={member ?? sender}
                  size={18}
                  state={state}
                  animated={false}
                  label=""
                />
              );
            })}
          </span>
          <span className="truncate">
            {translate("group.exchange", { count: answersOf(messages).length, bots: senders.size })}
          </span>
        </>
      }
    >
      {children}
    </FoldPill>
  );
}
