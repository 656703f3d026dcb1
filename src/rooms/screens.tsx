import { Suspense } from "react";
import { lazy } from "@/lib/language/use-language";
import { useCloudRoomsStore } from "./client/store";
import type { CloudRoomViewProps } from "./view/cloud-room-view";

const CloudRoomView = lazy(() => import("./view/cloud-room-view"));
const CloudRoomsDialog = lazy(() => import("./dialog/rooms-dialog"));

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
