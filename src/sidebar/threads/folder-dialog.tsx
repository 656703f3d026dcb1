import { type FormEvent, useEffect, useId, useRef, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import type { ThreadFolder } from "@/lib/records/bot";
import { useAppStore, useDispatch } from "@/store";
import { dispatchAndWait } from "@/store/dispatch-and-wait";
import { Button, Dialog, TextField } from "@/ui";
import { FolderEmoji } from "@/ui/folder-emoji";
import { FolderIconPicker } from "./folder-icon-picker";

const NAME_LENGTH = 80;

export interface FolderDialogProps {
  readonly botId: string;
  /** The folder to edit. Omit it to create one. */
  readonly folder?: ThreadFolder;
  readonly onCreated: (folder: ThreadFolder) => void;
  readonly onClose: () => void;
}

/** Edits a folder's name and icon. Errors are shown in the dialog, which keeps the user's input. */
export function FolderDialog({ botId, folder, onCreated, onClose }: FolderDialogProps) {
  const dispatch = useDispatch();
  const botName = useAppStore(({ bots }) => bots.find(({ id }) => id === botId)?.name ?? "");
  const [name, setName] = useState(folder?.name ?? "");
  const [emoji, setEmoji] = useState(folder?.emoji ?? "");
  const [isPicking, setPicking] = useState(false);
  const [isDeleting, setDeleting] = useState(false);
  const iconButton = useRef<HTMLButtonElement>(null);
  const nameField = useRef<HTMLInputElement>(null);
  const formId = useId();
  const saveLabel = translate(folder ? "folder.save" : "folder.create");
  const { isRunning: isSaving, error, run } = useAction({ title: saveLabel });
  useEffect(() => {
    if (error) nameField.current?.focus();
  }, [error]);

  function closePicker() {
    setPicking(false);
    iconButton.current?.focus();
  }
  function save(event: FormEvent) {
    event.preventDefault();
    const wanted = { name: name.trim(), emoji: emoji.trim() };
    if (!wanted.name) return;
    const saveFolder = () =>
      dispatchAndWait<unknown>(dispatch, ({ onDone, showError }) => {
        if (!folder) {
          const fields = { name: wanted.name, emoji: wanted.emoji || undefined };
          const reportCreated = (created: ThreadFolder) => {
            onCreated(created);
            onDone(undefined);
          };
          return { type: "createProject", botId, ...fields, onCreated: reportCreated, showError };
        }
        const patch = { name: wanted.name, emoji: wanted.emoji || null };
        return {
          type: "updateProject",
          botId,
          projectId: folder.id,
          patch,
          onSaved: () => onDone(undefined),
          showError,
        };
      });
    void run(saveFolder, onClose);
  }
  function cancelDeletion() {
    setDeleting(false);
    nameField.current?.focus();
  }
  function remove() {
    if (!folder) return;
    const change = { type: "deleteProject", botId, projectId: folder.id } as const;
    const deleteFolder = () =>
      dispatchAndWait(dispatch, ({ onDone, showError }) => ({ ...change, onDeleted: onDone, showError }));
    void run(deleteFolder, onClose, { title: translate("folder.deleteConfirm") });
  }

  return (
    <Dialog
      title={translate(folder ? "folder.settings" : "folder.create")}
      description={translate("folder.detail", { name: botName })}
      closeLabel={translate("folder.close")}
      onClose={onClose}
      footer={
        isDeleting ? (
          <>
            <p role="alert" className="mb-1 w-full">
              {translate("folder.deleteBody")}
            </p>
            <Button key="keep" size="large" autoFocus disabled={isSaving} onClick={cancelDeletion}>
              {translate("common.cancel")}
            </Button>
            <Button size="large" variant="danger" busy={isSaving} onClick={remove}>
              {translate("folder.deleteConfirm")}
            </Button>
          </>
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
