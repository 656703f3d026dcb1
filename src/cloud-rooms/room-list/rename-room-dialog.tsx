import type { RoomSummary } from "@shared/rooms/cloud-rooms";
import { isValidRoomSlug, toRoomSlug } from "@shared/rooms/room-slug";
import { type FormEvent, useId, useState } from "react";
import { translate } from "@/lib/language/translate";
import { Button, Dialog, ErrorLine, TextField } from "@/ui";
import { patchRoom, roomRenameError } from "./room-changes";

export interface RenameRoomDialogProps {
  readonly room: RoomSummary;
  readonly onClose: () => void;
  readonly onRenamed: () => void;
}

export function RenameRoomDialog({ room, onClose, onRenamed }: RenameRoomDialogProps) {
  const formId = useId();
  const [name, setName] = useState(room.name);
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState("");
  const isValid = isValidRoomSlug(name);

  async function save(event: FormEvent) {
    event.preventDefault();
    if (!isValid || isSaving) return;
    if (name === room.name) return onClose();
    setSaving(true);
    await patchRoom(room, { name }).then(onRenamed, (failure) => setError(roomRenameError(failure, name)));
    setSaving(false);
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
          <Button type="submit" form={formId} size="large" variant="accent" disabled={!isValid} busy={isSaving}>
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
          value={name}
          onChange={({ target }) => {
            setName(toRoomSlug(target.value));
            setError("");
          }}
        />
        <p className="text-ink-secondary text-sm">{translate("rooms.roomNameHint")}</p>
      </form>
      <ErrorLine text={error} />
    </Dialog>
  );
}
