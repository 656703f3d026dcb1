import { ignored } from "@shared/errors/ignored";
import { Suspense, useState } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { hintSeen, markHintSeen } from "@/lib/onboarding/onboarding-record";
import { type AppState, openThreadId, useAppStore, useSaveConfig, useStore } from "@/store";
import { SPOTLIGHT_TIPS, type SpotlightTip } from "./spotlight";
import { useIsGuidable } from "./use-is-guidable";

const CoachMark = lazy(async () => ({ default: (await import("./coach-mark")).CoachMark }));

/** Explains the first approval request and the first request to connect an app, once each. */
export function SpotlightTips() {
  const { state } = useStore();
  const saveConfig = useSaveConfig();
  const [dismissed, setDismissed] = useState<readonly SpotlightTip[]>([]);
  const isShown = useAppStore(isChatInFront);
  const threadId = useAppStore(openThreadId);
  const isGuidable = useIsGuidable();

  function dismiss(tip: SpotlightTip) {
    setDismissed([...dismissed, tip]);
    const patch = markHintSeen(state().config?.onboarding, tip.id);
    if (patch) saveConfig(patch, { method: "PUT" }).catch(ignored("the tip stays hidden until the next start"));
  }
  return isGuidable && isShown && <ThreadTip key={threadId} dismissed={dismissed} onDismiss={dismiss} />;
}

interface ThreadTipProps {
  readonly dismissed: readonly SpotlightTip[];
  readonly onDismiss: (tip: SpotlightTip) => void;
}

/** The tip for the open thread. It stays until the user dismisses it, also if the request is answered meanwhile. */
function ThreadTip({ dismissed, onDismiss }: ThreadTipProps) {
  const thread = useAppStore(({ bots, selectedId }) => {
    const bot = bots.find(({ id }) => id === selectedId);
    return bot && { messages: bot.messages, activeLeafId: bot.activeLeafId };
  });
  const record = useAppStore(({ config }) => config?.onboarding);
  const [tip, setTip] = useState<SpotlightTip>();
  const due =
    thread &&
    SPOTLIGHT_TIPS.find(
      (candidate) => !dismissed.includes(candidate) && !hintSeen(record, candidate.id) && candidate.isDue(thread),
    );
  if (!tip && due) setTip(due);
  if (!tip) return null;

  function dismiss(shown: SpotlightTip) {
    setTip(undefined);
    onDismiss(shown);
  }
  return (
    <Suspense>
      <CoachMark
        key={tip.id}
        anchor={tip.anchor}
        placement={tip.placement}
        mascot={tip.mascot}
        content={translate(tip.text)}
        primary={{ label: translate("onboarding.spot.gotIt"), onClick: () => dismiss(tip) }}
        hidesHighlight={!thread || !tip.isDue(thread)}
        onDone={() => dismiss(tip)}
      />
    </Suspense>
  );
}

function isChatInFront(state: AppState): boolean {
  const { activeView, isChatCovered, appSettingsOpen, pluginsOpen, newBotOpen, shortcutsOpen } = state;
  return activeView === "chat" && !(isChatCovered || appSettingsOpen || pluginsOpen || newBotOpen || shortcutsOpen);
}
