import { useState } from "react";
import { BotChatView, StoreBanners } from "@/chat";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { ActivityPanelHost, Sidebar } from "@/sidebar";
import { useAppStore, useDispatch } from "@/store";
import { Button, Spinner } from "@/ui";

/** The signed-in frame: the bots, and beside them the chosen one's chat. The phone shows one of both at a time. */
export function MainScreen() {
  const isPhone = useIsPhoneLayout();
  const [isChatOpen, setChatOpen] = useState(false);
  if (!isPhone) {
    return (
      <div className="flex h-full">
        <Sidebar />
        <CentralArea />
        <ActivityPanelHost />
      </div>
    );
  }
  return (
    <div className="phone-shell h-full">
      {isChatOpen ? <CentralArea onBack={() => setChatOpen(false)} /> : <Sidebar onOpen={() => setChatOpen(true)} />}
    </div>
  );
}

function CentralArea({ onBack }: { readonly onBack?: () => void }) {
  const bot = useAppStore(({ bots, selectedId }) => bots.find(({ id }) => id === selectedId) ?? bots[0]);
  return bot ? <BotChatView bot={bot} onBack={onBack} /> : <EmptyState />;
}

function EmptyState() {
  const { isLoaded, isCreating } = useAppStore((state) => ({
    isLoaded: state.hydrated,
    isCreating: state.botCreationPending,
  }));
  const dispatch = useDispatch();
  return (
    <main className="flex min-w-0 flex-1 flex-col">
      <StoreBanners />
      <div className="flex flex-1 flex-col items-center justify-center gap-4 p-6 text-center text-ink-secondary">
        {isLoaded ? (
          <>
            <p>{translate("app.empty.noBots")}</p>
            <Button variant="accent" size="large" busy={isCreating} onClick={() => dispatch({ type: "newBot" })}>
              {translate("sidebar.newBot")}
            </Button>
          </>
        ) : (
          <>
            <Spinner />
            <p>{translate("app.empty.connecting")}</p>
          </>
        )}
      </div>
    </main>
  );
}
