import { isValidRoomSlug, toRoomSlug } from "@shared/rooms/room-slug";
import type { ComponentProps, KeyboardEvent } from "react";
import { useKeptEdit } from "@/lib/drafts/kept-input";
import { isImeComposing } from "@/lib/keyboard/composition";
import { normalizingProps } from "@/lib/keyboard/normalize-typed";
import { translate } from "@/lib/language/translate";
import type { Action } from "@/lib/local-api/use-action";
import { isWindowBlur } from "@/lib/overlays/focus";
import { Spinner, TextField } from "@/ui";
import { patchRoom, roomActionOptions, roomRenameError } from "../room-list/room-changes";
import type { RoomControls } from "./room-controls";

interface RoomTextFormProps {
  readonly controls: RoomControls;
  /** The action that saves the text. The caller must show its error. */
  readonly change: Action;
  readonly onClose: () => void;
}

const TOPIC_LENGTH = 500;

export function RoomNameForm({ controls: { id, room, onChanged }, ...form }: RoomTextFormProps) {
  return (
    <TextForm
      field={`name of ${room.room_id}`}
      before={room.name}
      label={translate("rooms.roomNameLabel")}
      maxLength={64}
      normalize={toRoomSlug}
      isInvalid={(name) => name !== "" && !isValidRoomSlug(name)}
      texts={roomActionOptions(room.name, "rooms.renameFailed")}
      onSave={async (name) => {
        if (!name) return;
        if (!isValidRoomSlug(name)) throw new Error(translate("rooms.nameInvalid"));
        await patchRoom(id, { name }).catch((failure) => {
          throw new Error(roomRenameError(failure, name));
        });
        await onChanged();
      }}
      {...form}
    />
  );
}

export function RoomTopicForm({ controls: { id, room, onChanged }, ...form }: RoomTextFormProps) {
  return (
    <TextForm
      field={`topic of ${room.room_id}`}
      before={room.topic ?? ""}
      label={translate("rooms.topic")}
      placeholder={translate("rooms.topicPlaceholder")}
      maxLength={TOPIC_LENGTH}
      texts={roomActionOptions(room.name, "rooms.topicFailed")}
      onSave={async (topic, topicBefore) => {
        await patchRoom(id, { topic: topic || null, topicBefore });
        await onChanged();
      }}
      {...form}
    />
  );
}

interface TextFormProps
  extends Pick<ComponentProps<"input">, "placeholder" | "maxLength">,
    Omit<RoomTextFormProps, "controls"> {
  /** The id under which `useKeptEdit` keeps the unsaved text. */
  readonly field: string;
  readonly before: string;
  readonly label: string;
  readonly normalize?: (typed: string) => string;
  readonly isInvalid?: (text: string) => boolean;
  readonly texts: ReturnType<typeof roomActionOptions>;
  /** Saves a changed text. See `KeptEdit.save` for `base`. */
  readonly onSave: (text: string, base: string | undefined) => Promise<void>;
}

/**
 * A text field that saves on Enter and on blur. It stays open if saving fails, and then saves only on Enter: after a
 * conflict, another save replaces somebody else's text, and clicking elsewhere must not do that.
 */
function TextForm(props: TextFormProps) {
  const { field, before, label, normalize = String, isInvalid, texts, onSave, change, onClose, ...input } = props;
  const { value, isChanged, isConflicting, ...kept } = useKeptEdit(field, before);

  function saveText() {
    const wanted = normalize(value).trim();
    if (!isChanged || wanted === before) return cancel();
    void change.run(() => kept.save((base) => onSave(wanted, base)), onClose, texts);
  }
  function cancel() {
    kept.discard();
    onClose();
  }
  function handleKeyDown(event: KeyboardEvent) {
    if (isImeComposing(event.nativeEvent) || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    event.stopPropagation();
    if (event.key === "Enter") return saveText();
    change.clearError();
    cancel();
  }
  return (
    <TextField
      autoFocus
      autoComplete="off"
      label={label}
      className="h-control! min-w-0 max-w-80 flex-1"
      aria-invalid={isInvalid?.(normalize(value))}
      readOnly={change.isRunning} // a disabled field would lose the focus
      trailing={change.isRunning && <Spinner className="size-3.5" />}
      value={value}
      {...normalizingProps(normalize, (text) => {
        kept.change(text);
        change.clearError();
      })}
      onKeyDown={handleKeyDown}
      onBlur={(event) => change.error || isConflicting || isWindowBlur(event) || saveText()}
      {...input}
    />
  );
}
