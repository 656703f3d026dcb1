import type { CompanionAccountState, CompanionState } from "@shared/bridge/remote-access";
import { translate } from "@/lib/language/translate";
import { Button, Disclosure, ErrorLine, SettingRow, SwitchRow } from "@/ui";
import { SecretRow } from "../pairing/secret-row";
import { accountErrorText, type PhonePairingController } from "../pairing/use-phone-pairing";
import { connectionRows } from "./remote-access-texts";

interface AdvancedOptionsProps {
  readonly controller: PhonePairingController;
  readonly state: CompanionState;
  /** Called when a pairing over Wi-Fi has started. */
  readonly onPair: () => void;
}

/** The same layout as that of a `SettingRow`. */
const ROW = "border-t py-3 first:border-t-0 first:pt-0 last:pb-0";

export function AdvancedOptions({ controller, state, onPair }: AdvancedOptionsProps) {
  const { act, busy, accountBusy, hostedReady, error, useLocal: startPairing } = controller;
  const { enabled, keepAwake } = state;
  function pair() {
    startPairing();
    onPair();
  }
  return (
    <Disclosure label={translate("remote.advanced")}>
      <div className="rounded-lg border px-4 py-3.5">
        <div className={ROW}>
          <SwitchRow
            title={translate("remote.title")}
            subtitle={translate("remote.toggleDetail")}
            checked={enabled}
            busy={busy}
            onClick={() => act((companion) => (enabled ? companion.stop() : companion.start()))}
          />
        </div>
        <div className={ROW}>
          <SwitchRow
            title={translate("remote.keepAwake")}
            subtitle={translate("remote.keepAwakeDetail")}
            aria-label={translate("remote.keepAwakeAria")}
            checked={keepAwake}
            busy={busy}
            disabled={!enabled}
            onClick={() => act((companion) => companion.keepAwake(!keepAwake))}
          />
        </div>
        <AccountRow controller={controller} />
        <ConnectionDetails state={state} />
        <SettingRow title={translate("remote.pairing.wifi.title")} subtitle={translate("remote.wifi.detail")}>
          <Button disabled={busy || accountBusy} onClick={pair}>
            {translate("remote.wifi.pair")}
          </Button>
        </SettingRow>
        {enabled && !hostedReady && !state.tailscale && (
          <p className={`${ROW} text-ink-secondary text-sm`}>{translate("remote.localOnly")}</p>
        )}
        <ErrorLine text={error ?? state.error ?? ""} />
      </div>
    </Disclosure>
  );
}

function AccountRow({ controller }: Pick<AdvancedOptionsProps, "controller">) {
  const { account, accountBusy, accountError, runAccountCall, retryAccount } = controller;
  const status = account?.status;
  const problem = accountErrorText(account, accountError);
  const isSignedIn = status === "ready" || status === "connecting" || status === "error";
  return (
    <SettingRow
      title={translate("remote.account.title")}
      subtitle={accountText(account)}
      message={problem && <ErrorLine text={problem} />}
    >
      {status === "error" && (
        <Button busy={accountBusy} onClick={retryAccount}>
          {translate(accountBusy ? "remote.account.retrying" : "remote.account.retry")}
        </Button>
      )}
      {isSignedIn && (
        <Button disabled={accountBusy} onClick={() => runAccountCall((bridge) => bridge.signOut())}>
          {translate("remote.account.signOut")}
        </Button>
      )}
    </SettingRow>
  );
}

function accountText(account: CompanionAccountState | null): string {
  switch (account?.status) {
    case "ready":
      return translate("remote.account.signedIn", {
        email: account.email || translate("remote.account.yourAccount"),
      });
    case "connecting":
      return translate("remote.account.connecting");
    case "error":
      return account.message || translate("remote.account.error");
    default:
      return translate("remote.account.idle");
  }
}

function ConnectionDetails({ state }: Pick<AdvancedOptionsProps, "state">) {
  const rows = connectionRows(state);
  return (
    <div className={ROW}>
      <h4 className="font-medium">{translate("remote.connection.title")}</h4>
      <p className="mt-0.5 text-ink-secondary text-sm">{translate("remote.connection.detail")}</p>
      <div className="mt-2 grid grid-cols-1 gap-2">
        {rows.map(({ label, value }) => (
          <SecretRow key={`${label}:${value}`} label={label} value={value} />
        ))}
        {rows.length === 0 && <p>{translate("remote.connection.none")}</p>}
      </div>
    </div>
  );
}
