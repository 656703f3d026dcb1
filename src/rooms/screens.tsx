import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import { useCloudRoomsStore } from "./client/store";
import type { RoomPromptCardProps } from "./prompt-card/room-prompt-card";
import type { RoomsListProps } from "./room-list/rooms-list";
import type { CloudRoomViewProps } from "./view/cloud-room-view";

const CloudRoomView = lazy(() => import("./view/cloud-room-view"));
const CloudRoomsDialog = lazy(() => import("./dialog/rooms-dialog"));

const LoadedRoomsList = lazy(async () => ({ default: (await import("./room-list/rooms-list")).RoomsList }));
const LoadedPromptCard = lazy(async () => ({
  default: (await import("./prompt-card/room-prompt-card")).RoomPromptCard,
}));

/** The user's cloud rooms in the sidebar. Renders nothing while rooms are not in use. */
export function RoomsList(props: RoomsListProps) {
  const isInUse = useCloudRoomsStore(({ enabled }) => enabled);
  return (
    isInUse && (
      <Suspense fallback={null}>
        <LoadedRoomsList {...props} />
      </Suspense>
    )
  );
}

/** The screen of an open cloud room, loaded on first use. */
export function CloudRoomScreen(props: CloudRoomViewProps) {
  return (
    <Suspense fallback={<main className="min-w-0 flex-1" />}>
      <CloudRoomView key={props.target.roomId} {...props} />
    </Suspense>
  );
}

/** The rooms dialog, while it is requested. Mount it once. */
export function CloudRoomsDialogHost() {
  const request = useCloudRoomsStore(({ dialog }) => dialog);
  return (
    request && (
      <Suspense fallback={null}>
        <CloudRoomsDialog request={request} />
      </Suspense>
    )
  );
}

/** A message that a room has sent into a bot's thread. */
export function RoomPromptCard(props: RoomPromptCardProps) {
  return (
    <Suspense fallback={null}>
      <LoadedPromptCard {...props} />
    </Suspense>
  );
}
