import { reasonOf } from "@shared/errors/reason";
import { isValidRoomSlug, toRoomSlug } from "@shared/rooms/room-slug";
import { type ComponentProps, type KeyboardEvent, useRef, useState } from "react";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { Spinner, TextField } from "@/ui";
import { patchRoom, roomRenameError } from "../room-list/room-changes";
import type { RoomControls } from "./room-controls";

interface RoomTextFormProps {
  readonly controls: RoomControls;
  /** An empty text clears the error. */
  readonly onError: (text: string) => void;
  readonly onClose: () => void;
}

const TOPIC_LENGTH = 500;

export function RoomNameForm({ controls, onError, onClose }: RoomTextFormProps) {
  const { id, room, onChanged } = controls;
  return (
    <TextForm
      before={room.name}
      label={translate("rooms.roomNameLabel")}
      maxLength={64}
      normalize={toRoomSlug}
      isInvalid={(name) => name !== "" && !isValidRoomSlug(name)}
      onError={onError}
      onClose={onClose}
      onSave={async (name) => {
        if (!name) return;
        if (!isValidRoomSlug(name)) throw new Error(translate("rooms.nameInvalid"));
        await patchRoom(id, { name }).catch((failure) => {
          throw new Error(roomRenameError(failure, name));
        });
        await onChanged();
      }}
    />
  );
}

export function RoomTopicForm({ controls, onError, onClose }: RoomTextFormProps) {
  const { id, room, onChanged } = controls;
  return (
    <TextForm
      before={room.topic ?? ""}
      label={translate("rooms.topic")}
      placeholder={translate("rooms.topicPlaceholder")}
      maxLength={TOPIC_LENGTH}
      onError={onError}
      onClose={onClose}
      onSave={async (topic) => {
        await patchRoom(id, { topic: topic || null }).catch((failure) => {
          throw new Error(reasonOf(failure) || translate("rooms.topicFailed"));
        });
        await onChanged();
      }}
    />
  );
}

interface TextFormProps extends Pick<ComponentProps<"input">, "placeholder" | "maxLength"> {
  readonly before: string;
  readonly label: string;
  readonly normalize?: (typed: string) => string;
  readonly isInvalid?: (text: string) => boolean;
  /** Called only with a changed text. It throws a user-facing error. */
  readonly onSave: (text: string) => Promise<void>;
  readonly onError: (text: string) => void;
  readonly onClose: () => void;
}

/** A field that saves on Enter and when it is left, and stays open if that fails. */
function TextForm(props: TextFormProps) {
  const { before, label, normalize = String, isInvalid, onSave, onError, onClose, ...field } = props;
  /** Undefined until the user types: leaving the field must not undo what somebody else has changed meanwhile. */
  const [typed, setTyped] = useState<string>();
  const text = typed ?? before;
  const [isSaving, setSaving] = useState(false);
  const isDone = useRef(false);

  async function save() {
    if (isDone.current) return;
    const changed = text.trim();
    isDone.current = true; // leaving the field meanwhile must not save it twice
    if (changed !== before) {
      setSaving(true);
      try {
        await onSave(changed);
      } catch (failure) {
        onError(reasonOf(failure));
        setSaving(false);
        isDone.current = false;
        return;
      }
    }
    onClose();
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event.nativeEvent) || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.key === "Enter") return void save();
    isDone.current = true;
    onError("");
    onClose();
  }
  return (
    <TextField
      autoFocus
      autoComplete="off"
      label={label}
      className="h-control! min-w-0 max-w-80 flex-1"
      aria-invalid={isInvalid?.(text)}
      readOnly={isSaving} // and not disabled, which would take the focus away
      trailing={isSaving && <Spinner className="size-3.5" />}
      value={text}
      onChange={({ target }) => {
        setTyped(normalize(target.value));
        onError("");
      }}
      onKeyDown={handleKeyDown}
      onBlur={() => void save()}
      {...field}
    />
  );
}
