import { Suspense } from "react";
import { BotChatView } from "@/chat";
import { LocalVmWorkspace } from "@/computer";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { engineUnavailable } from "@/lib/engines/engine-status";
import { lazy } from "@/lib/language/use-language";
import { openOverlayOf } from "@/lib/overlays/open-overlay";
import { CloudRoomScreen } from "@/rooms";
import { selectedBot, useAppStore, useDispatch } from "@/store";
import { TeamMapScreen } from "@/team-map";
import { EmptyState } from "./empty-state";
import { FullPageView } from "./full-page-view";
import { useVmWorkspace } from "./vm-workspace";

const GroupChatView = lazy(() => import("@/group-chats").then(({ GroupChatView }) => ({ default: GroupChatView })));
const NoEnginesScreen = lazy(async () => ({ default: (await import("./no-engines-screen")).NoEnginesScreen }));

/** The main pane: a page, the team map, an open cloud room, the chat of the selected bot or group, or a placeholder. */
export function CentralArea() {
  const isTeamMap = useAppStore(({ activeView }) => activeView === "team-map");
  return (
    <FullPageView>
      {isTeamMap ? (
        <Suspense fallback={<main className="min-w-0 flex-1" />}>
          <TeamMapScreen />
        </Suspense>
      ) : (
        <Chat />
      )}
    </FullPageView>
  );
}

function Chat() {
  const hasEngine = useAppStore(
    ({ connected, instances }) => !connected || instances.length === 0 || !instances.every(engineUnavailable),
  );
  const bot = useAppStore(selectedBot);
  const cloudRoom = useAppStore((state) => (state.activeView === "room" ? state.cloudRoom : null));
  const group = useAppStore(({ groups, selectedId }) => groups.find(({ id }) => id === selectedId));
  const { botId: workspaceBotId } = useVmWorkspace();
  if (cloudRoom) return <CloudRoomScreen target={cloudRoom} />;
  if (workspaceBotId && !isRemoteClient()) return <VmWorkspaceScreen botId={workspaceBotId} />;
  if (!hasEngine) {
    return (
      <Suspense fallback={<main className="min-w-0 flex-1" />}>
        <NoEnginesScreen />
      </Suspense>
    );
  }
  if (group) {
    return (
      <Suspense fallback={<main className="min-w-0 flex-1" />}>
        <GroupChatView key={group.id} group={group} />
      </Suspense>
    );
  }
  return bot ? <BotChatView bot={bot} /> : <EmptyState />;
}

function VmWorkspaceScreen({ botId }: { readonly botId: string }) {
  const dispatch = useDispatch();
  const { close } = useVmWorkspace();
  const isOverlayOpen = useAppStore((state) => openOverlayOf(state) !== null);
  return (
    <Suspense fallback={<main className="min-w-0 flex-1" />}>
      <LocalVmWorkspace
        primaryBotId={botId}
        overlayOpen={isOverlayOpen}
        onClose={close}
        onOpenComputer={(id) => {
          close();
          dispatch({ type: "select", id });
          dispatch({ type: "toggleComputer", open: true });
        }}
      />
    </Suspense>
  );
}
