import { useEffect, useId, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { focusFirstOf, isFocusLost } from "@/lib/overlays/focus";
import { Field, TextField } from "@/ui";
import type { BackupSummary } from "./backup-records";
import { BackupSummaryCard } from "./backup-summary-card";

interface ReplaceWorkspaceFieldsProps {
  readonly summary: BackupSummary;
  /** What the user has typed. It must equal `REPLACE_WORD` to confirm the replacement. */
  readonly confirmation: string;
  readonly onConfirmationChange: (text: string) => void;
  readonly isDisabled: boolean;
  readonly maxLength?: number;
}

/** The last step of a restore: what the backup holds, what a replacement means, and the word that confirms it. */
export function ReplaceWorkspaceFields({
  summary,
  confirmation,
  onConfirmationChange,
  isDisabled,
  maxLength,
}: ReplaceWorkspaceFieldsProps) {
  const warningId = useId();
  const field = useRef<HTMLInputElement>(null);
  const confirmationArea = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isDisabled || !isFocusLost()) return;
    // These fields replace the form that had focus. They may be taller, so scroll the focused one into view.
    focusFirstOf([field.current]);
    confirmationArea.current?.scrollIntoView({ block: "nearest" });
  }, [isDisabled]);
  return (
    <>
      <BackupSummaryCard summary={summary} />
      <div id={warningId} className="grid gap-2 text-danger">
        <p>{translate("backup.replaceWarning")}</p>
        <p>{translate("backup.trustWarning")}</p>
      </div>
      <div ref={confirmationArea} className="scroll-mb-16">
        <Field label={translate("backup.confirmReplace")}>
          {(id) => (
            <TextField
              id={id}
              ref={field}
              aria-describedby={warningId}
              autoComplete="off"
              spellCheck={false}
              maxLength={maxLength}
              className="sm:max-w-80"
              disabled={isDisabled}
              value={confirmation}
              onChange={({ target }) => onConfirmationChange(target.value)}
            />
          )}
        </Field>
      </div>
    </>
  );
}
