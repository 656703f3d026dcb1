import { CircleCheck } from "lucide-react";
import { isCustomAccess, isEngineReady } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { Disclosure } from "@/ui";
import { ProviderIconPicker } from "../icon/provider-icon-picker";
import { EngineUpdateNotice, EngineWarningNotice } from "../setup/engine-notices";
import { EngineSetupPanel } from "../setup/engine-setup-panel";
import { CliSettings } from "./cli-settings";
import { EngineAccountStatus } from "./engine-account-status";
import { EngineSignOutButton } from "./engine-sign-out-button";

/** The content of an engine's card: its notices, setup, accounts and settings. */
export function EngineInstanceCard({ instance }: { readonly instance: EngineInstance }) {
  const { snapshot, authentication, claudeAccount } = instance;
  const isReady = isEngineReady(instance);
  if (instance.readOnly) {
    return (
      <div className="grid gap-2 text-ink-secondary">
        <p>{translate("organization.managedEngine")}</p>
        {!isReady && <p>{translate("organization.engineUnavailable")}</p>}
      </div>
    );
  }
  const signInMethod = isReady && snapshot.authenticated ? authentication?.method : undefined;
  return (
    <>
      <ProviderIconPicker instance={instance} />
      {!isReady && (
        <EngineSetupPanel unframed instance={instance} intent={isCustomAccess(instance) ? "inject" : "cloud"} />
      )}
      {snapshot.update && <EngineUpdateNotice update={snapshot.update} instance={instance} />}
      {snapshot.warning && <EngineWarningNotice warning={snapshot.warning} />}
      {claudeAccount && <EngineAccountStatus instance={instance} account={claudeAccount} />}
      {signInMethod === "device-code" && <EngineSignOutButton instance={instance} />}
      {signInMethod === "paste-code" && !claudeAccount && (
        <p className="flex items-center gap-1.5">
          <CircleCheck className="text-success" />
          {translate("engineSetup.claude.connectedAccount")}
        </p>
      )}
      <Disclosure label={translate("engines.library.advanced")}>
        <CliSettings instance={instance} />
      </Disclosure>
    </>
  );
}
