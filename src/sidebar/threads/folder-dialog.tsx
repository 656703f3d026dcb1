import { type FormEvent, useId, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import type { ThreadFolder } from "@/lib/records/bot";
import { useAppStore, useDispatch } from "@/store";
import { Button, Dialog, TextField } from "@/ui";
import { FolderEmoji } from "@/ui/folder-emoji";
import { FolderIconPicker } from "./folder-icon-picker";

const NAME_LENGTH = 80;

export interface FolderDialogProps {
  readonly botId: string;
  /** The folder to edit. Omit it to create one. */
  readonly folder?: ThreadFolder;
  readonly onClose: () => void;
}

/** Edits a folder's name and icon. Errors are shown in the dialog, which keeps the user's input. */
export function FolderDialog({ botId, folder, onClose }: FolderDialogProps) {
  const dispatch = useDispatch();
  const botName = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.name ?? "");
  const [name, setName] = useState(folder?.name ?? "");
  const [emoji, setEmoji] = useState(folder?.emoji ?? "");
  const [isPicking, setPicking] = useState(false);
  const [isDeleting, setDeleting] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const [error, setError] = useState("");
  const iconButton = useRef<HTMLButtonElement>(null);
  const nameField = useRef<HTMLInputElement>(null);
  const formId = useId();

  function begin() {
    setSaving(true);
    setError("");
  }
  function closePicker() {
    setPicking(false);
    iconButton.current?.focus();
  }
  function onError(reason: string) {
    setSaving(false);
    setError(reason);
    nameField.current?.focus();
  }
  function save(event: FormEvent) {
    event.preventDefault();
    const wanted = { name: name.trim(), emoji: emoji.trim() };
    if (!wanted.name || isSaving) return;
    begin();
    if (folder) {
      const patch = { name: wanted.name, emoji: wanted.emoji || null };
      dispatch({ type: "updateProject", botId, projectId: folder.id, patch, onSaved: onClose, onError });
    } else {
      const { name, emoji } = wanted;
      dispatch({ type: "createProject", botId, name, emoji: emoji || undefined, onCreated: onClose, onError });
    }
  }
  function keep() {
    setDeleting(false);
    nameField.current?.focus();
  }
  function remove() {
    if (!folder) return;
    begin();
    dispatch({ type: "deleteProject", botId, projectId: folder.id, onDeleted: onClose, onError });
  }

  const saveLabel = folder ? translate("folder.save") : translate("folder.create");
  return (
    <Dialog
      title={translate(folder ? "folder.settings" : "folder.create")}
      description={translate("folder.detail", { name: botName })}
      closeLabel={translate("folder.close")}
      onClose={onClose}
      footer={
        isDeleting ? (
          <DeleteConfirmation isBusy={isSaving} onCancel={keep} onConfirm={remove} />
        ) : (
          <>
            {folder && (
              <Button
                size="large"
                variant="plain"
                className="mr-auto text-danger!"
                disabled={isSaving}
                onClick={() => setDeleting(true)}
              >
                {translate("folder.delete")}
              </Button>
            )}
            <Button size="large" disabled={isSaving} onClick={onClose}>
              {translate("common.cancel")}
            </Button>
            <Button type="submit" form={formId} size="large" variant="accent" busy={isSaving} disabled={!name.trim()}>
              {isSaving ? translate("folder.saving") : saveLabel}
            </Button>
          </>
        )
      }
    >
      <form id={formId} className="flex flex-col gap-3" onSubmit={save}>
        <div className="flex gap-2">
          <Button
            ref={iconButton}
            size="large"
            className="px-2.5!"
            aria-label={translate("folder.icon")}
            title={translate("folder.icon")}
            aria-expanded={isPicking}
            disabled={isSaving}
            onClick={() => setPicking(!isPicking)}
          >
            <FolderEmoji emoji={emoji.trim() || undefined} size={16} />
          </Button>
          <TextField
            ref={nameField}
            label={translate("folder.name")}
            placeholder={translate("folder.name")}
            autoFocus
            maxLength={NAME_LENGTH}
            className="flex-1"
            value={name}
            readOnly={isSaving}
            onChange={({ target }) => setName(target.value)}
          />
        </div>
        {isPicking && <FolderIconPicker emoji={emoji} disabled={isSaving} onChange={setEmoji} onClose={closePicker} />}
        {error && (
          <p role="alert" className="text-danger">
            {error}
          </p>
        )}
      </form>
    </Dialog>
  );
}

interface DeleteConfirmationProps {
  readonly isBusy: boolean;
  readonly onCancel: () => void;
  readonly onConfirm: () => void;
}

function DeleteConfirmation({ isBusy, onCancel, onConfirm }: DeleteConfirmationProps) {
  return (
    <>
      <p role="alert" className="mb-1 w-full">
        {translate("folder.deleteBody")}
      </p>
      <Button size="large" autoFocus disabled={isBusy} onClick={onCancel}>
        {translate("common.cancel")}
      </Button>
      <Button size="large" variant="danger" busy={isBusy} onClick={onConfirm}>
        {translate("folder.deleteConfirm")}
      </Button>
    </>
  );
}
