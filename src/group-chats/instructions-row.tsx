import { ignored } from "@shared/errors/ignored";
import { moveCaretToEnd } from "@shared/input/move-caret-to-end";
import { ClipboardList } from "lucide-react";
import { type KeyboardEvent, useEffect, useEffectEvent, useState } from "react";
import { useKeptEdit } from "@/lib/drafts/kept-input";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { isWindowBlur } from "@/lib/overlays/focus";
import type { Group } from "@/lib/records/group";
import { useDispatch } from "@/store";
import { TextArea } from "@/ui";

export interface InstructionsRowProps {
  readonly group: Group;
  readonly isReadOnly: boolean;
  /** Whether cloud rooms have made the group chat read-only. The row is then hidden if there are no instructions. */
  readonly isOlder: boolean;
}

/** The first line of a group chat's shared instructions. A click opens them for editing. */
export function InstructionsRow({ group, isReadOnly, isOlder }: InstructionsRowProps) {
  const { id: groupId, bulletin } = group;
  const dispatch = useDispatch();
  const [isEditing, setEditing] = useState(false);
  const edit = useKeptEdit(`instructions of ${groupId}`, bulletin);
  const firstLine = bulletin.trim().split("\n")[0];

  function close() {
    setEditing(false);
    edit.discard();
  }
  function saveInstructions() {
    if (!edit.isChanged) return close();
    setEditing(false);
    const patch = { bulletin: edit.value };
    const sendInstructions = (bulletinBefore: string | undefined) =>
      new Promise<void>((onSaved, reject) => {
        const onError = (_: string, error: unknown) => reject(error);
        dispatch({ type: "patchGroup", groupId, patch, bulletinBefore, onSaved, onError });
      });
    edit.save(sendInstructions).catch(ignored("the store shows the error, and the text is kept"));
  }
  // Opening another chat by keyboard removes the field without a blur event.
  const saveOnLeaving = useEffectEvent(() => isEditing && saveInstructions());
  useEffect(() => () => void saveOnLeaving(), []);
  if (isOlder && !firstLine) return null;

  function handleKey(event: KeyboardEvent) {
    const isSave = event.key === "Enter" && (event.ctrlKey || event.metaKey);
    if ((!isSave && event.key !== "Escape") || isImeComposing(event.nativeEvent)) return;
    event.preventDefault();
    event.stopPropagation();
    if (isSave) saveInstructions();
    else close();
  }
  if (isEditing) {
    return (
      <div className="flex-none border-b px-4 py-2">
        <TextArea
          autoFocus
          ref={moveCaretToEnd}
          rows={4}
          label={translate("room.setup.instructions")}
          placeholder={translate("room.bulletin.placeholder")}
          value={edit.value}
          onChange={({ target }) => edit.change(target.value)}
          onKeyDown={handleKey}
          onBlur={(event) => isWindowBlur(event) || saveInstructions()}
        />
      </div>
    );
  }
  const label = firstLine || translate(isReadOnly ? "room.bulletin.none" : "room.bulletin.add");
  return (
    <button
      type="button"
      title={translate("room.bulletin.title")}
      disabled={isReadOnly}
      className="flex h-9 flex-none items-center gap-2 border-b px-4 text-start text-ink-secondary text-sm -outline-offset-2 transition-colors enabled:hover:text-ink phone:h-11"
      onClick={() => setEditing(true)}
    >
      <ClipboardList className="size-3.5 flex-none text-ink-tertiary" />
      <span dir="auto" className="truncate">
        {label}
      </span>
    </button>
  );
}
