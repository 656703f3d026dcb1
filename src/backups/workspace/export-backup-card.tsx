import { Download } from "lucide-react";
import { type FormEvent, useRef, useState } from "react";
import { saveFromAddress } from "@/lib/files/save-file";
import { translate } from "@/lib/language/translate";
import { Button, ErrorLine, Field, SettingsCard, TextField, useFocusAfterAction } from "@/ui";
import { isValidBackupPassword, PASSWORD_LIMITS } from "../backup-records";
import type { BackupCardProps } from "./backup-card-props";
import { type ExportedBackup, exportBackup } from "./backup-requests";

export function ExportBackupCard({ action, isBlocked }: BackupCardProps) {
  const [password, setPassword] = useState("");
  const [repeated, setRepeated] = useState("");
  const [exported, setExported] = useState<ExportedBackup>();
  const isReady = isValidBackupPassword(password) && password === repeated;
  const isRunning = action.running === "export";
  const buttons = useRef<HTMLDivElement>(null);
  useFocusAfterAction(isRunning, buttons);
  function submit(event: FormEvent) {
    event.preventDefault();
    if (!isReady || isBlocked) return;
    const download = async () => {
      const backup = await exportBackup(password);
      saveFromAddress(backup.path, backup.filename); // runs even if the user has left the settings
      return backup;
    };
    void action.run("export", download, (backup) => {
      setPassword("");
      setRepeated("");
      setExported(backup);
    });
  }
  return (
    <SettingsCard title={translate("backup.export")} subtitle={translate("backup.passwordHint")}>
      <form className="grid gap-4" onSubmit={submit}>
        <div className="grid gap-4 sm:grid-cols-2">
          <NewPasswordField
            label={translate("backup.exportPassword")}
            value={password}
            disabled={isBlocked}
            onChange={setPassword}
          />
          <NewPasswordField
            label={translate("backup.confirmPassword")}
            value={repeated}
            disabled={isBlocked}
            onChange={setRepeated}
          />
        </div>
        <div ref={buttons} className="flex flex-wrap items-center gap-x-4 gap-y-2">
          <Button
            type="submit"
            variant="accent"
            size="large"
            busy={isRunning}
            disabled={!isRunning && (isBlocked || !isReady)}
          >
            {translate(isRunning ? "backup.exporting" : "backup.export")}
          </Button>
          {exported && (
            <a
              href={exported.path}
              download={exported.filename}
              className="wrap-anywhere flex min-w-0 items-center gap-1.5 text-accent-text underline underline-offset-2"
            >
              <Download className="flex-none" />
              {translate("backup.downloadAgain", { filename: exported.filename })}
            </a>
          )}
        </div>
      </form>
      {action.failed === "export" && <ErrorLine text={action.error} />}
    </SettingsCard>
  );
}

interface NewPasswordFieldProps {
  readonly label: string;
  readonly value: string;
  readonly disabled: boolean;
  readonly onChange: (value: string) => void;
}

function NewPasswordField({ label, value, disabled, onChange }: NewPasswordFieldProps) {
  return (
    <Field label={label}>
      {(id) => (
        <TextField
          id={id}
          type="password"
          autoComplete="new-password"
          {...PASSWORD_LIMITS}
          disabled={disabled}
          value={value}
          onChange={({ target }) => onChange(target.value)}
        />
      )}
    </Field>
  );
}
