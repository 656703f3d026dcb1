import { BotChatView } from "@/chat";
import { engineUnavailable } from "@/lib/engines/engine-status";
import { useAppStore } from "@/store";
import { EmptyState } from "./empty-state";
import { FullPageView } from "./full-page-view";
import { NoEnginesScreen } from "./no-engines-screen";

/** The main pane: a page, the selected bot's chat or a placeholder. On the phone, `onBack` returns to the bot list. */
export function CentralArea({ onBack }: { readonly onBack?: () => void }) {
  return (
    <FullPageView onBack={onBack}>
      <Chat onBack={onBack} />
    </FullPageView>
  );
}

function Chat({ onBack }: { readonly onBack?: () => void }) {
  const hasEngine = useAppStore(
    ({ connected, instances }) => !connected || instances.length === 0 || !instances.every(engineUnavailable),
  );
  const bot = useAppStore(({ bots, selectedId }) => bots.find(({ id }) => id === selectedId) ?? bots[0]);
  if (!hasEngine) return <NoEnginesScreen />;
  return bot ? <BotChatView bot={bot} onBack={onBack} /> : <EmptyState />;
}
