import { botDraftId } from "@/lib/drafts/draft";
import { appendToDraft } from "@/lib/drafts/drafts";
import { translate } from "@/lib/language/translate";
import { useObservable } from "@/lib/observable/observable";
import { haptic } from "@/lib/phone/haptic";
import { pendingShare, type SharePayload } from "@/lib/phone/incoming-shares";
import { BotAvatar } from "@/mascot";
import { useAppStore, useStore } from "@/store";
import { openOwnThread } from "@/store/open-own-thread";
import { useDerived } from "@/store/use-derived";
import { BottomSheet, ListRow } from "@/ui";
import { avatarBotOf, botFaceExpression } from "@/ui/bot-face";

/** Asks which bot gets what another app has shared, and adds it to that bot's draft. */
export function ShareTargetPicker() {
  const { payload } = useObservable(pendingShare);
  const hasBots = useAppStore(({ hydrated, bots }) => hydrated || bots.length > 0);
  if (!payload || !hasBots) return null;
  return <PickerSheet payload={payload} onClose={() => pendingShare.change({ payload: undefined })} />;
}

interface PickerSheetProps {
  readonly payload: SharePayload;
  readonly onClose: () => void;
}

function PickerSheet({ payload: { text, uris }, onClose }: PickerSheetProps) {
  const store = useStore();
  const targets = useDerived(({ bots }) =>
    bots
      .filter(({ hidden }) => !hidden)
      .map((bot) => ({
        bot: avatarBotOf(bot),
        expression: botFaceExpression(bot, bot.busy ? "working" : "ready"),
      })),
  );
  function shareWith(botId: string) {
    haptic("success");
    appendToDraft(botDraftId(botId, openOwnThread(store, botId)), [text, ...uris].filter(Boolean).join("\n"));
    onClose();
  }
  return (
    <BottomSheet open title={translate("phone.share.title")} onClose={onClose}>
      <p className="wrap-anywhere mx-3 mb-2 max-h-24 overflow-hidden whitespace-pre-wrap rounded-lg bg-inset px-3 py-2 text-ink-secondary">
        {text ||
          translate(uris.length === 1 ? "attach.gallerySingle" : "phone.share.attachments", { count: uris.length })}
      </p>
      {targets.map(({ bot, expression }) => (
        <ListRow
          key={bot.id}
          icon={<BotAvatar bot={bot} size={38} state={expression} animated={false} label="" />}
          label={bot.name}
          onClick={() => shareWith(bot.id)}
        />
      ))}
      {targets.length === 0 && <p className="px-3 py-4 text-ink-secondary">{translate("phone.noBots")}</p>}
    </BottomSheet>
  );
}
