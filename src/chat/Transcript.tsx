import { memo, useMemo, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import type { ChatMessage } from "@/lib/records/message";
import { hasSameParts } from "@/lib/records/same-parts";
import { activeBranch } from "@/lib/threads/active-branch";
import { userTextSiblings } from "@/lib/threads/message-versions";
import { BotAvatar } from "@/mascot";
import { useAppStore } from "@/store";
import { Button } from "@/ui";
import { MessageRow } from "./MessageRow";
import { ReplyText } from "./ReplyText";

/** How many messages are drawn, and how many more at each wish. */
const PAGE = 120;
/** How many of them are drawn again together. */
const BLOCK = 20;

/**
 * The messages of the branch that is shown. They stand in blocks, which are passed over whole unless one of their
 * messages has changed: a growing reply costs the same at the end of a long thread as in a new one.
 */
export function Transcript({ bot }: { readonly bot: Bot }) {
  const [count, setCount] = useState(PAGE);
  const { messages, activeLeafId } = bot;
  const branch = useMemo(() => activeBranch({ messages, activeLeafId }), [messages, activeLeafId]);
  const versions = useVersions(bot.id);
  const last = branch.at(-1);
  if (!last) return bot.busy ? null : <FreshThread bot={bot} />;

  const firstBlock = Math.max(0, Math.ceil((branch.length - count) / BLOCK));
  const blocks = Array.from({ length: Math.ceil(branch.length / BLOCK) }, (_, index) => index).slice(firstBlock);
  // New words belong to the last message, or begin the next one. What was sent meanwhile stands after them.
  const beginsReply = bot.busy && !isReply(last) && !(last.kind === "text" && last.steered);
  return (
    <>
      {firstBlock > 0 && (
        <Button variant="plain" className="self-center" onClick={() => setCount(count + PAGE)}>
          {translate("chat.showEarlier", { count: firstBlock * BLOCK })}
        </Button>
      )}
      {blocks.map((block) => (
        <Rows
          key={block}
          messages={branch.slice(block * BLOCK, (block + 1) * BLOCK)}
          versions={versions}
          growingId={block === blocks.at(-1) && bot.busy ? last.id : undefined}
          botId={bot.id}
          threadId={bot.threadId}
          isIdle={!bot.busy}
        />
      ))}
      {beginsReply && <ReplyText threadId={bot.threadId} isGrowing />}
    </>
  );
}

/** The versions of each question that has several, by message id. */
type Versions = ReadonlyMap<string, readonly ChatMessage[]>;

interface RowsProps {
  readonly messages: readonly ChatMessage[];
  readonly versions: Versions;
  readonly botId: string;
  readonly threadId: string;
  readonly isIdle: boolean;
  readonly growingId?: string;
}

const Rows = memo(function Rows({ messages, versions, growingId, ...thread }: RowsProps) {
  return messages.map((message) => (
    <MessageRow
      key={message.id}
      message={message}
      versions={versions.get(message.id)}
      isGrowing={message.id === growingId}
      {...thread}
    />
  ));
}, areSameRows);

function areSameRows({ messages, ...thread }: RowsProps, { messages: others, ...otherThread }: RowsProps): boolean {
  return hasSameParts(messages, others) && hasSameParts(thread, otherThread);
}

function useVersions(botId: string): Versions {
  const questions = useAppStore(({ bots }) =>
    bots.find(({ id }) => id === botId)?.messages.filter(({ role, kind }) => role === "user" && kind === "text"),
  );
  return useMemo(() => {
    const known = (questions ?? []).map(
      (question) => [question.id, userTextSiblings({ messages: questions }, question)] as const,
    );
    return new Map(known.filter(([, versions]) => versions.length > 1));
  }, [questions]);
}

function FreshThread({ bot }: { readonly bot: Bot }) {
  return (
    <div className="flex flex-col items-center gap-2 py-16 text-center">
      <BotAvatar bot={bot} size={88} state="happy" label="" />
      <h2 className="mt-4 font-semibold text-2xl">{translate("chat.empty.helloAnon")}</h2>
      <p className="text-ink-secondary">{bot.description || translate("chat.emptyPrompt")}</p>
    </div>
  );
}

function isReply(message: ChatMessage): boolean {
  return message.role === "bot" && message.kind === "text";
}
