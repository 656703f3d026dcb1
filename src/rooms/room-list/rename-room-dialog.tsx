import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { isValidRoomSlug, toRoomSlug } from "@shared/rooms/room-slug";
import { type FormEvent, useId, useState } from "react";
import { normalizingProps } from "@/lib/keyboard/normalize-typed";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { Button, Dialog, ErrorLine, TextField } from "@/ui";
import { cloudRooms } from "../client/store";
import { patchRoom, roomActionOptions, roomRenameError } from "./room-changes";

export interface RenameRoomDialogProps {
  readonly room: RoomSummary;
  readonly onClose: () => void;
}

export function RenameRoomDialog({ room, onClose }: RenameRoomDialogProps) {
  const formId = useId();
  const [typed, setTyped] = useState(room.name);
  const name = toRoomSlug(typed);
  const saving = useAction(roomActionOptions(room.name, "rooms.renameFailed"));
  const isValid = isValidRoomSlug(name);

  function save(event: FormEvent) {
    event.preventDefault();
    if (!isValid) return;
    if (name === room.name) return onClose();
    void saving.run(async () => {
      await patchRoom(room, { name }).catch((failure) => {
        throw new Error(roomRenameError(failure, name));
      });
      await cloudRooms.reload();
    }, onClose);
  }
  return (
    <Dialog
      title={translate("rooms.renameRoom")}
      onClose={onClose}
      footer={
        <>
          <Button size="large" onClick={onClose}>
            {translate("common.cancel")}
          </Button>
          <Button type="submit" form={formId} size="large" variant="accent" disabled={!isValid} busy={saving.isRunning}>
            {translate("common.save")}
          </Button>
        </>
      }
    >
      <form id={formId} className="grid gap-1.5" onSubmit={save}>
        <TextField
          autoFocus
          autoComplete="off"
          autoCapitalize="off"
          icon="#"
          label={translate("rooms.roomNameLabel")}
          maxLength={64}
          aria-invalid={name !== "" && !isValid}
          value={typed}
          {...normalizingProps(toRoomSlug, (text) => {
            setTyped(text);
            saving.clearError();
          })}
        />
        <p className="text-ink-secondary text-sm">{translate("rooms.roomNameHint")}</p>
      </form>
      <ErrorLine text={saving.error} />
    </Dialog>
  );
}
