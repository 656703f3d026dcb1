import { useState } from "react";
import { z } from "zod";
import { isNativeIos } from "@/lib/bridge/bridge";
import { currentLanguage, translate } from "@/lib/language/translate";
import { openLink } from "@/lib/links/open-link";
import { useLoading } from "@/lib/loading/use-loading";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { type Action, useAction } from "@/lib/local-api/use-action";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, ErrorLine, LoadedView, SettingRow, TextField } from "@/ui";

const CONFIRMATION_WORD = "DELETE";

const deletionStatus = z
  .object({
    has_pending_deletion: z.boolean().nullish(),
    deletion_scheduled_for: z.string().nullish(),
    can_cancel: z.boolean().nullish(),
  })
  .catch({});

type DeletionStatus = z.infer<typeof deletionStatus>;

/**
 * Lets the user delete the account: in the iOS app directly, because it must offer that itself, and everywhere else on
 * the web site.
 */
export function DeleteAccountSetting() {
  if (isNativeIos()) return <AccountDeletionFlow />;
  return (
    <SettingRow
      title={translate("settings.account.deleteTitle")}
      subtitle={translate("settings.account.deleteSubtitle")}
    >
      <Button onClick={() => openLink(`${APP_CONFIG.webUrl}/settings/profile`)}>
        {translate("settings.account.deleteAction")}
      </Button>
    </SettingRow>
  );
}

export function AccountDeletionFlow() {
  const status = useLoading(fetchDeletionStatus);
  const title = translate("settings.account.deleteTitle");
  return (
    <LoadedView of={status} loading={<SettingRow title={title} subtitle={translate("common.checking")} />}>
      {(known) => <DeletionSetting title={title} status={known} onChanged={status.reload} />}
    </LoadedView>
  );
}

interface DeletionSettingProps {
  readonly title: string;
  readonly status: DeletionStatus;
  readonly onChanged: () => Promise<void>;
}

function DeletionSetting({ title, status, onChanged }: DeletionSettingProps) {
  const [isConfirming, setConfirming] = useState(false);
  const change = useAction({ title, fallbackError: translate("settings.account.deleteFailed") });
  const sendRequest = (path: string) =>
    change.run(
      // Reload the status even after a failure, because the request may have succeeded and only its response was lost.
      () => fetchLocalApi(path, { method: "POST", json: {} }).finally(onChanged),
      () => setConfirming(false),
    );

  if (status.has_pending_deletion && status.deletion_scheduled_for) {
    const date = new Date(status.deletion_scheduled_for).toLocaleDateString(currentLanguage(), { dateStyle: "long" });
    return (
      <SettingRow
        title={title}
        subtitle={translate("settings.account.deletePending", { date })}
        message={change.error && <ErrorLine text={change.error} />}
      >
        {status.can_cancel !== false && (
          <Button busy={change.isRunning} onClick={() => sendRequest("/api/account/cancel-deletion")}>
            {translate("settings.account.deleteKeep")}
          </Button>
        )}
      </SettingRow>
    );
  }
  return (
    <SettingRow
      title={title}
      subtitle={translate("settings.account.deleteSubtitle")}
      message={
        isConfirming && (
          <DeletionConfirmation
            isRunning={change.isRunning}
            error={change.error}
            onCancel={() => setConfirming(false)}
            onConfirm={() => sendRequest("/api/account/request-deletion")}
          />
        )
      }
    >
      {!isConfirming && (
        <Button onClick={() => setConfirming(true)}>{translate("settings.account.deleteStart")}</Button>
      )}
    </SettingRow>
  );
}

interface DeletionConfirmationProps extends Pick<Action, "isRunning" | "error"> {
  readonly onCancel: () => void;
  readonly onConfirm: () => void;
}

function DeletionConfirmation({ isRunning, error, onCancel, onConfirm }: DeletionConfirmationProps) {
  const [typed, setTyped] = useState("");
  return (
    <div className="space-y-3">
      <p>{translate("settings.account.deleteConfirmHint")}</p>
      <TextField
        autoFocus
        label={translate("settings.account.deleteConfirmLabel")}
        placeholder={CONFIRMATION_WORD}
        autoCapitalize="characters"
        autoComplete="off"
        spellCheck={false}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
      />
      <div className="flex flex-wrap justify-end gap-2">
        <Button onClick={onCancel}>{translate("settings.account.deleteCancel")}</Button>
        <Button
          variant="danger"
          disabled={typed.trim().toUpperCase() !== CONFIRMATION_WORD || isRunning}
          onClick={onConfirm}
        >
          {translate("settings.account.deleteConfirm")}
        </Button>
      </div>
      <ErrorLine text={error} />
    </div>
  );
}

async function fetchDeletionStatus(): Promise<DeletionStatus> {
  return deletionStatus.parse(await fetchLocalApi("/api/account/deletion-status"));
}
