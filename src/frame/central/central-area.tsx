import { lazy, Suspense } from "react";
import { BotChatView } from "@/chat";
import { CloudRoomScreen } from "@/cloud-rooms";
import { engineUnavailable } from "@/lib/engines/engine-status";
import { useAppStore } from "@/store";
import { EmptyState } from "./empty-state";
import { FullPageView } from "./full-page-view";
import { NoEnginesScreen } from "./no-engines-screen";

const RoomView = lazy(() => import("@/rooms").then(({ RoomView }) => ({ default: RoomView })));

/**
 * The main pane: a page, an open cloud room, the chat of the selected bot or group, or a placeholder. On the phone, `onBack` returns to the
 * list.
 */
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
  const cloudRoom = useAppStore((state) => (state.activeView === "room" ? state.cloudRoom : null));
  const group = useAppStore(({ groups, selectedId }) => groups.find(({ id }) => id === selectedId));
  if (cloudRoom) return <CloudRoomScreen target={cloudRoom} onBack={onBack} />;
  if (!hasEngine) return <NoEnginesScreen />;
  if (group) {
    return (
      <Suspense fallback={<main className="min-w-0 flex-1" />}>
        <RoomView key={group.id} group={group} onBack={onBack} />
      </Suspense>
    );
  }
  return bot ? <BotChatView bot={bot} onBack={onBack} /> : <EmptyState />;
}
