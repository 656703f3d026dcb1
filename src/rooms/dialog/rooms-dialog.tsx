import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAppStore } from "@/store";
import { Dialog } from "@/ui";
import { cloudRooms, type RoomsDialogRequest } from "../client/store";
import { useRoomBots } from "../people/room-bots";
import { useOpenCloudRoom } from "../room-list/use-open-room";
import { ArchivedRoomsPanel } from "./archived-rooms-panel";
import { BrowseRoomsPanel } from "./browse-rooms-panel";
import { CreateRoomForm } from "./create-room-form";

/** The dialog for browsing, creating and restoring rooms. */
export default function CloudRoomsDialog({ request }: { readonly request: RoomsDialogRequest }) {
  const bots = useRoomBots().filter(({ hidden }) => !hidden);
  const [mode, setMode] = useState(request.mode);
  const preferred = useAppStore(
    ({ activeView, cloudRoom, selectedId }) =>
      request.projectId ?? (activeView === "room" && cloudRoom ? cloudRoom.projectId : selectedId),
  );
  const [chosenId, setChosenId] = useState(preferred);
  const open = useOpenCloudRoom();
  const close = cloudRooms.closeDialog;
  const bot = bots.find(({ id }) => id === chosenId) ?? bots[0];
  if (!bot) {
    return (
      <Dialog title={translate("rooms.title")} onClose={close}>
        {translate("rooms.noBots")}
      </Dialog>
    );
  }
  if (mode === "archived") return <ArchivedRoomsPanel onClose={close} />;
  const panel = {
    bots,
    bot,
    onChooseBot: setChosenId,
    onOpen(roomId: string) {
      // Creating or joining a room takes a while, in which the user may have closed the dialog and gone elsewhere.
      if (cloudRooms.getState().dialog !== request) return;
      close();
      open({ project_id: bot.id, room_id: roomId });
    },
    onClose: close,
  };
  return mode === "browse" ? (
    <BrowseRoomsPanel {...panel} onCreate={() => setMode("create")} />
  ) : (
    <CreateRoomForm {...panel} onBack={() => setMode("browse")} />
  );
}
