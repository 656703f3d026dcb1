import { Suspense } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import type { Bot } from "@/lib/records/bot";
import { shownMessages } from "@/lib/threads/shown-messages";
import { BotAvatar } from "@/mascot";
import { botActivity } from "@/mascot/bot-activity";
import { botExpression } from "@/mascot/bot-expression";
import { useAppStore } from "@/store";
import { usePopover } from "@/ui";

const BotProfileSheet = lazy(() =>
  import("./bot-profile-sheet").then(({ BotProfileSheet }) => ({ default: BotProfileSheet })),
);

/** The bot's avatar, which opens its profile. */
export function BotProfileButton({ bot }: { readonly bot: Bot }) {
  const motion = useAppStore(({ mascotMotion }) => (mascotMotion?.botId === bot.id ? mascotMotion : undefined));
  const shown = { ...bot, messages: shownMessages(bot) };
  const { isOpen, trigger, popover } = usePopover("dialog");
  return (
    <>
      <button
        type="button"
        title={translate("chat.openProfile")}
        aria-label={translate("chat.openProfileAria", { name: bot.name })}
        className="-m-1 flex flex-none rounded-md p-1 transition-colors hover:bg-raised aria-expanded:bg-raised"
        {...trigger}
      >
        <BotAvatar
          bot={bot}
          size={28}
          label=""
          state={botExpression(shown)}
          activity={botActivity(shown)}
          motion={motion?.kind}
          motionKey={motion?.nonce}
          calm={!bot.busy}
        />
      </button>
      {isOpen && (
        <Suspense>
          <BotProfileSheet bot={bot} popover={popover} />
        </Suspense>
      )}
    </>
  );
}
