import { ArrowUpRight } from "lucide-react";
import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { focusComposerEnd } from "@/lib/drafts/focus-composer";
import { type MessageKey, translate } from "@/lib/language/translate";
import type { Bot } from "@/lib/records/bot";
import { BotAvatar } from "@/mascot";
import { mascotGradient } from "@/mascot/colors";
import { useAppStore } from "@/store";
import { InlineRenameField } from "@/ui";
import { useRenameBot } from "./header/use-rename-bot";

const STARTERS: readonly MessageKey[] = [
  "chat.empty.starter.abilities",
  "chat.empty.starter.computer",
  "chat.empty.starter.setup",
];

/** The empty state of a thread: a greeting and three suggested prompts. */
export function FreshThread({ bot }: { readonly bot: Bot }) {
  const firstName = useAppStore(({ config }) => config?.profile?.name.trim().split(/\s+/)[0]);
  const rename = useRenameBot(bot.id);
  const [, colour] = mascotGradient(bot.color);
  function startDraft(text: string) {
    appendToDraft(botDraftId(bot.id, bot.threadId), text);
    focusComposerEnd();
  }
  return (
    <div className="flex flex-col items-center py-8 text-center">
      <div
        className="grid h-33 w-42 place-items-center"
        style={{
          background: `radial-gradient(closest-side, color-mix(in oklab, ${colour} 26%, transparent), transparent)`,
        }}
      >
        <BotAvatar bot={bot} size={88} state="happy" calm label="" />
      </div>
      <h2 className="font-semibold text-2xl">
        {firstName ? translate("chat.empty.hello", { name: firstName }) : translate("chat.empty.helloAnon")}
      </h2>
      {/* The padding balances the edit button, so that the name is centred. */}
      <div className="flex max-w-full ps-7">
        <InlineRenameField value={bot.name} onCommit={rename} showEditButton className="font-medium" />
      </div>
      <p className="wrap-anywhere mt-1.5 mb-5 max-w-120 text-balance text-ink-secondary">
        {bot.description || translate("chat.emptyPrompt")}
      </p>
      <div className="grid w-85 max-w-full gap-1.5">
        {STARTERS.map((key) => (
          <button
            key={key}
            type="button"
            className="flex min-h-9 items-center justify-between gap-2 rounded-md px-3 py-1.5 text-start inset-ring inset-ring-hairline transition-colors hover:bg-raised phone:min-h-11"
            onClick={() => startDraft(translate(key))}
          >
            {translate(key)}
            <ArrowUpRight className="size-3.5 text-ink-tertiary" />
          </button>
        ))}
      </div>
    </div>
  );
}
