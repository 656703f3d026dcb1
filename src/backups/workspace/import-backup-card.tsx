import { type FormEvent, useState } from "react";
import { PENDING_RESTORE_KEY } from "@/lib/backups/browser-state";
import { translate } from "@/lib/language/translate";
import { ApiError } from "@/lib/local-api/local-api";
import { Button, ErrorLine, Field, SettingsCard, TextField } from "@/ui";
import { MAX_PASSWORD_LENGTH, REPLACE_WORD, type ValidatedBackup } from "../backup-records";
import { ReplaceWorkspaceFields } from "../replace-workspace-fields";
import type { BackupCardProps } from "./backup-card-props";
import { replaceWorkspace, uploadBackup, validateBackup } from "./backup-requests";

interface ImportBackupCardProps extends BackupCardProps {
  /** Called once the server has prepared the replacement. */
  readonly onStaged: () => void;
}

export function ImportBackupCard({ action, isBlocked, onStaged }: ImportBackupCardProps) {
  const [choice, setChoice] = useState<{ readonly number: number; readonly file?: File }>({ number: 0 });
  const [backup, setBackup] = useState<ValidatedBackup>();

  function chooseFile(chosen: File | undefined) {
    setChoice({ number: choice.number + 1, file: chosen });
    setBackup(undefined);
    action.clearError();
  }
  return (
    <SettingsCard title={translate("backup.import")} subtitle={translate("backup.importHint")}>
      <div className="grid gap-4">
        <Field label={translate("backup.file")}>
          {(id) => (
            <input
              id={id}
              type="file"
              accept=".vymbackup"
              disabled={isBlocked}
              className="w-full text-ink-secondary file:mr-3 file:h-button file:rounded-md file:bg-raised file:px-3.5 file:font-medium file:text-ink disabled:opacity-45 enabled:hover:file:bg-raised-hover"
              onChange={({ target }) => chooseFile(target.files?.[0])}
            />
          )}
        </Field>
        {backup ? (
          <ReplaceForm
            key={backup.id}
            backup={backup}
            action={action}
            isBlocked={isBlocked}
            onStaged={onStaged}
            onGone={() => setBackup(undefined)}
          />
        ) : (
          <ValidateForm
            key={choice.number}
            file={choice.file}
            action={action}
            isBlocked={isBlocked}
            onValid={setBackup}
          />
        )}
      </div>
      {action.failed === "restore" && <ErrorLine text={action.error} />}
    </SettingsCard>
  );
}

interface ValidateFormProps extends BackupCardProps {
  readonly file: File | undefined;
  readonly onValid: (backup: ValidatedBackup) => void;
}

/** Use a new React key for each file: the form's state holds the upload's id and the password. */
function ValidateForm({ file, action, isBlocked, onValid }: ValidateFormProps) {
  const [password, setPassword] = useState("");
  /** Kept after a wrong password, so that a large file is uploaded only once. */
  const [uploadId, setUploadId] = useState<string>();
  const isRunning = action.running === "preview";

  function validate(event: FormEvent) {
    event.preventDefault();
    if (!file || !password || isBlocked) return;
    void action.run("preview", async () => {
      const upload = uploadId ?? (await uploadBackup(file));
      setUploadId(upload);
      try {
        onValid(await validateBackup(upload, password));
      } catch (error) {
        if (isNotFoundError(error)) setUploadId(undefined);
        throw error;
      }
    });
  }
  return (
    <form className="grid gap-4" onSubmit={validate}>
      <div>
        <Field label={translate("backup.importPassword")}>
          {(id) => (
            <TextField
              id={id}
              type="password"
              autoComplete="off"
              required
              maxLength={MAX_PASSWORD_LENGTH}
              className="sm:max-w-80"
              disabled={isBlocked || !file}
              value={password}
              onChange={({ target }) => setPassword(target.value)}
            />
          )}
        </Field>
        {action.failed === "preview" && <ErrorLine text={action.error} />}
      </div>
      <Button
        type="submit"
        size="large"
        className="justify-self-start"
        busy={isRunning}
        disabled={!isRunning && (isBlocked || !file || !password)}
      >
        {translate(isRunning ? "backup.validating" : "backup.validate")}
      </Button>
    </form>
  );
}

interface ReplaceFormProps extends BackupCardProps {
  readonly backup: ValidatedBackup;
  readonly onStaged: () => void;
  readonly onGone: () => void;
}

function ReplaceForm({ backup, action, isBlocked, onStaged, onGone }: ReplaceFormProps) {
  const [confirmation, setConfirmation] = useState("");
  const isRunning = action.running === "restore";
  const isConfirmed = confirmation === REPLACE_WORD;

  function submitReplacement(event: FormEvent) {
    event.preventDefault();
    if (!isConfirmed || isBlocked) return;
    void action.run("restore", async () => {
      // Stored before the request, because the app may restart before the response arrives.
      localStorage.setItem(PENDING_RESTORE_KEY, backup.id);
      try {
        await replaceWorkspace(backup.id);
      } catch (error) {
        if (isNotFoundError(error)) onGone();
        throw error;
      }
      onStaged();
    });
  }
  return (
    <form className="grid gap-4" onSubmit={submitReplacement}>
      <ReplaceWorkspaceFields
        summary={backup.summary}
        confirmation={confirmation}
        onConfirmationChange={setConfirmation}
        isDisabled={isBlocked}
      />
      <Button
        type="submit"
        variant="danger"
        size="large"
        className="justify-self-start"
        busy={isRunning}
        disabled={!isRunning && (isBlocked || !isConfirmed)}
      >
        {translate(isRunning ? "backup.restoring" : "backup.replace")}
      </Button>
    </form>
  );
}

/** Whether the server no longer has the file, so that it has to be sent again. */
function isNotFoundError(error: unknown): boolean {
  return error instanceof ApiError && error.status === 404;
}
