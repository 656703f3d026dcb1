import { type FormEvent, type ReactNode, useEffect, useId, useRef, useState } from "react";
import { PENDING_RESTORE_KEY, readPendingRestoreId, snapshotBrowserState } from "@/lib/backups/browser-state";
import { type MessageKey, translate } from "@/lib/language/translate";
import { focusFirstOf } from "@/lib/overlays/focus";
import { Banner, Button, Dialog, Disclosure, Field, TextField, useFocusAfterAction } from "@/ui";
import { isValidBackupPassword, PASSWORD_LIMITS, REPLACE_WORD } from "../backup-records";
import { ReplaceWorkspaceFields } from "../replace-workspace-fields";
import { backupEntryDate, formatBackupBytes } from "./backup-texts";
import type { CompanyBackupsBridge } from "./company-backups-bridge";
import type { CompanyBackupEntry, OrganizationConnection, PreparedRestore } from "./company-records";
import type { CompanyAction } from "./use-company-action";

/** The word that the user must type to delete a backup. The shell checks it again. */
const DELETE_WORD = "DELETE";

export type CompanyBackupChoice =
  | { readonly kind: "create" | "schedule" }
  | { readonly kind: "restore" | "delete"; readonly entry: CompanyBackupEntry };

const TITLES = {
  create: "companyBackup.create",
  schedule: "companyBackup.enableSchedule",
  restore: "companyBackup.restore",
  delete: "companyBackup.delete",
} as const satisfies Record<CompanyBackupChoice["kind"], MessageKey>;

interface CompanyBackupDialogProps {
  readonly choice: CompanyBackupChoice;
  readonly connection: OrganizationConnection;
  readonly bridge: CompanyBackupsBridge;
  readonly action: CompanyAction;
  readonly isBlocked: boolean;
  /** Whether a replacement of the workspace is prepared and waits for a restart. */
  readonly isStaged: boolean;
  /** The progress and the error of the running action. */
  readonly feedback: ReactNode;
  readonly onSchedule: () => void;
  readonly onClose: () => void;
  readonly onListChange: () => void;
  readonly onReplace: () => void;
}

/** Explains one action on the company's backups, asks for what it needs, and runs it. */
export function CompanyBackupDialog(props: CompanyBackupDialogProps) {
  const { choice } = props;
  switch (choice.kind) {
    case "create":
      return <CreateDialog {...props} />;
    case "schedule":
      return <ScheduleDialog {...props} />;
    case "restore":
      return <RestoreDialog entry={choice.entry} {...props} />;
    case "delete":
      return <DeleteDialog entry={choice.entry} {...props} />;
  }
}

function CreateDialog(props: CompanyBackupDialogProps) {
  const { connection, bridge, action, isBlocked, onClose, onListChange } = props;
  const uploadBackup = () =>
    action.run(
      "create",
      "companyBackup.actionFailed",
      () => bridge.create({ clientState: snapshotBrowserState() }),
      () => {
        onClose();
        onListChange();
      },
    );
  return (
    <FormDialog {...props} submitKey="companyBackup.create" isReady={!isBlocked} onSubmit={uploadBackup}>
      <p>{translate("companyBackup.managedUploadWarning", accountOf(connection))}</p>
      <Exclusions />
      <p className="text-ink-secondary">{translate("companyBackup.managedEncryption")}</p>
    </FormDialog>
  );
}

function ScheduleDialog(props: CompanyBackupDialogProps) {
  const { connection, isBlocked, onSchedule } = props;
  const [hasConsented, setConsented] = useState(false);
  function enableSchedule() {
    setConsented(false);
    onSchedule();
  }
  return (
    <FormDialog
      {...props}
      submitKey="companyBackup.enableSchedule"
      isReady={!isBlocked && hasConsented}
      onSubmit={enableSchedule}
    >
      <p>{translate("companyBackup.scheduleWarning", accountOf(connection))}</p>
      <Disclosure label={translate("companyBackup.included")}>
        <Exclusions />
      </Disclosure>
      <p className="text-ink-secondary">{translate("companyBackup.managedEncryption")}</p>
      <label className="flex items-start gap-2.5">
        <input
          type="checkbox"
          required
          className="mt-0.5 size-4 flex-none accent-accent"
          disabled={isBlocked}
          checked={hasConsented}
          onChange={({ target }) => setConsented(target.checked)}
        />
        {translate("companyBackup.scheduleConsent")}
      </label>
    </FormDialog>
  );
}

interface EntryDialogProps extends CompanyBackupDialogProps {
  readonly entry: CompanyBackupEntry;
}

/** First downloads and checks the backup, then shows what it holds and replaces the workspace. */
function RestoreDialog(props: EntryDialogProps) {
  const { entry, bridge, action, isBlocked, onClose, onReplace } = props;
  const [password, setPassword] = useState("");
  const [prepared, setPrepared] = useState<PreparedRestore>();
  const [confirmation, setConfirmation] = useState("");
  const needsPassword = entry.passwordRequired !== false;

  function prepareRestore() {
    const input = { id: entry.id, ...(needsPassword && { password }) };
    setPassword("");
    action.run("prepare", "companyBackup.actionFailed", () => bridge.prepareRestore(input), setPrepared);
  }
  const restoreBackup = ({ id }: PreparedRestore) =>
    action.run(
      "restore",
      "companyBackup.restoreFailed",
      async () => {
        const pendingId = readPendingRestoreId();
        if (pendingId && pendingId !== id) throw new Error("Another restore is pending");
        // Stored before the request, because the app may restart before the response arrives.
        localStorage.setItem(PENDING_RESTORE_KEY, id);
        await bridge.restore({ id, confirmation: REPLACE_WORD });
      },
      () => {
        onReplace();
        onClose();
      },
    );

  if (prepared) {
    return (
      <FormDialog
        {...props}
        submitKey="backup.replace"
        isDangerous
        isReady={!isBlocked && confirmation === REPLACE_WORD}
        onSubmit={() => restoreBackup(prepared)}
      >
        <ReplaceWorkspaceFields
          summary={prepared.summary}
          confirmation={confirmation}
          onConfirmationChange={setConfirmation}
          isDisabled={isBlocked}
          maxLength={REPLACE_WORD.length}
        />
      </FormDialog>
    );
  }
  return (
    <FormDialog
      {...props}
      submitKey="backup.validate"
      isReady={!isBlocked && (!needsPassword || isValidBackupPassword(password))}
      onSubmit={prepareRestore}
    >
      <p>{translate("companyBackup.previewHelp")}</p>
      {needsPassword && (
        <Field label={translate("backup.importPassword")}>
          {(id) => (
            <TextField
              id={id}
              type="password"
              autoComplete="off"
              {...PASSWORD_LIMITS}
              disabled={isBlocked}
              value={password}
              onChange={({ target }) => setPassword(target.value)}
            />
          )}
        </Field>
      )}
    </FormDialog>
  );
}

function DeleteDialog(props: EntryDialogProps) {
  const { entry, bridge, action, isBlocked, onClose, onListChange } = props;
  const [confirmation, setConfirmation] = useState("");
  const warningId = useId();
  const deleteBackup = () =>
    action.run(
      "delete",
      "companyBackup.actionFailed",
      () => bridge.delete({ id: entry.id, confirmation: DELETE_WORD }),
      () => {
        onClose();
        onListChange();
      },
    );
  return (
    <FormDialog
      {...props}
      submitKey="companyBackup.delete"
      isDangerous
      isReady={!isBlocked && confirmation === DELETE_WORD}
      onSubmit={deleteBackup}
    >
      <p id={warningId} className="text-danger">
        {translate("companyBackup.deleteWarning")}
      </p>
      <Field label={translate("companyBackup.confirmDelete")}>
        {(id) => (
          <TextField
            id={id}
            aria-describedby={warningId}
            autoComplete="off"
            spellCheck={false}
            maxLength={DELETE_WORD.length}
            disabled={isBlocked}
            value={confirmation}
            onChange={({ target }) => setConfirmation(target.value)}
          />
        )}
      </Field>
    </FormDialog>
  );
}

interface FormDialogProps extends CompanyBackupDialogProps {
  readonly submitKey: MessageKey;
  readonly isDangerous?: boolean;
  readonly isReady: boolean;
  readonly onSubmit: () => void;
  readonly children: ReactNode;
}

function FormDialog(props: FormDialogProps) {
  const { choice, action, isStaged, feedback, onClose, submitKey, isDangerous, isReady, onSubmit, children } = props;
  const formId = useId();
  const cancelButton = useRef<HTMLButtonElement>(null);
  useEffect(() => focusFirstOf([cancelButton.current]), []);
  const isRunning = action.running !== undefined;
  useFocusAfterAction(isRunning);

  function submit(event: FormEvent) {
    event.preventDefault();
    if (isReady) onSubmit();
  }
  return (
    <Dialog
      title={translate(TITLES[choice.kind])}
      isCloseDisabled={isRunning}
      onClose={() => {
        if (!isRunning) onClose();
      }}
      footer={
        <>
          <Button ref={cancelButton} size="large" disabled={isRunning} onClick={onClose}>
            {translate("companyBackup.cancel")}
          </Button>
          <Button
            type="submit"
            form={formId}
            variant={isDangerous ? "danger" : "accent"}
            size="large"
            busy={isRunning}
            disabled={!isRunning && !isReady}
          >
            {translate(submitKey)}
          </Button>
        </>
      }
    >
      <div className="grid gap-4">
        {isStaged && <Banner tone="warning">{translate("backup.restart")}</Banner>}
        {"entry" in choice && (
          <div>
            <p className="font-medium">
              {`${backupEntryDate(choice.entry)} · ${formatBackupBytes(choice.entry.sizeBytes)}`}
            </p>
            <p className="fact wrap-anywhere text-ink-secondary text-xs!">{choice.entry.id}</p>
          </div>
        )}
        <form id={formId} className="grid gap-4" onSubmit={submit}>
          {children}
        </form>
        {feedback}
      </div>
    </Dialog>
  );
}

function Exclusions() {
  return (
    <div className="grid gap-2 text-ink-secondary">
      <p>{translate("backup.excluded")}</p>
      <p>{translate("companyBackup.managedPrivacy")}</p>
    </div>
  );
}

function accountOf({ organization, email }: OrganizationConnection) {
  return { organization: organization.name, email };
}
