import { CircleCheck } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import type { ClaudeAccount, EngineInstance } from "@/lib/records/engine-instance";
import { useStore } from "@/store";
import { Button, CopyCommandRow, Disclosure, ErrorLine, TextLink, useQuestion } from "@/ui";
import { instancePath } from "../instance-path";
import { CheckAccountButton } from "./check-account-button";
import { EngineAccountForm } from "./engine-account-form";
import { useAssignedBots, useSignOut } from "./engine-accounts";

interface EngineAccountStatusProps {
  readonly instance: EngineInstance;
  readonly account: ClaudeAccount;
}

/** The sign-in state of a Claude account, and the controls that change, sign out or remove it. */
export function EngineAccountStatus({ instance, account }: EngineAccountStatusProps) {
  const { instanceId, displayName, snapshot, authentication } = instance;
  const { isDefault, signInCommand, signInShell, configDir } = account;
  const assigned = useAssignedBots(instanceId);
  const { running, error, run } = useNamedAction<"check" | "sign-out" | "remove">({ title: instance.displayName });
  const { refreshInstances, checkInstances } = useStore();
  const requestSignOut = useSignOut(instanceId);
  const [ask, question] = useQuestion();
  const isBusy = running !== undefined;
  const usesApiKey = snapshot.account?.method === "api-key";
  const canSignOut = snapshot.authenticated === true && authentication?.signOut === true && !usesApiKey;

  async function signOut() {
    const isConfirmed = await ask({
      title: translate("engines.account.signOutTitle", { name: displayName }),
      body: translate("engines.account.signOutHint"),
      confirmLabel: translate("engines.account.signOut"),
      tone: "danger",
    });
    if (isConfirmed) await run("sign-out", requestSignOut);
  }
  async function removeAccount() {
    const isConfirmed = await ask({
      title: translate("engines.account.removeTitle", { name: displayName }),
      body: translate("engines.account.removeHint"),
      confirmLabel: translate("engines.account.remove"),
    });
    if (!isConfirmed) return;
    await run("remove", async () => {
      await fetchLocalApi(instancePath(instanceId), { method: "DELETE" });
      await refreshInstances();
    });
  }
  return (
    <section className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <AccountLine instance={instance} />
        {isDefault && <span className="text-ink-secondary text-sm">{translate("engines.account.default")}</span>}
        <CheckAccountButton
          busy={running === "check" || running === "remove"}
          disabled={isBusy}
          onClick={() => void run("check", checkInstances)}
        />
      </div>
      <Disclosure label={translate("engines.account.manage")}>
        <p className="text-ink-secondary text-sm">{translate("engines.account.signInHint")}</p>
        {signInShell === "powershell" && <p className="text-sm">{translate("engines.account.powershell")}</p>}
        {signInCommand && <CopyCommandRow command={signInCommand} copyLabel={translate("engineSetup.copyCommand")} />}
        <EngineAccountForm
          key={`${displayName}\n${configDir}`}
          instance={instance}
          disabled={isBusy}
          onSaved={() => {}}
        />
        {canSignOut && (
          <div className="grid gap-1 border-t pt-3">
            <p>
              <TextLink disabled={isBusy} onClick={() => void signOut()}>
                {translate(running === "sign-out" ? "engines.account.signingOut" : "engines.account.signOut")}
              </TextLink>
            </p>
            <p className="text-ink-secondary text-sm">{translate("engines.account.signOutHint")}</p>
            {assigned > 0 && (
              <p className="text-sm text-warning">
                {translate("engines.account.signOutAssigned", { count: assigned })}
              </p>
            )}
          </div>
        )}
        {!isDefault && (
          <div className="grid justify-items-start gap-1 border-t pt-3">
            <Button disabled={isBusy || assigned > 0} onClick={() => void removeAccount()}>
              {translate("engines.account.remove")}
            </Button>
            <p className="text-ink-secondary text-sm">
              {translate(assigned > 0 ? "engines.account.assigned" : "engines.account.removeHint")}
            </p>
          </div>
        )}
      </Disclosure>
      <ErrorLine text={error} />
      {question}
    </section>
  );
}

function AccountLine({ instance: { snapshot } }: { readonly instance: EngineInstance }) {
  const { authenticated, account } = snapshot;
  if (!authenticated) {
    return <p>{translate(authenticated === false ? "model.signInRequired" : "engines.account.unknown")}</p>;
  }
  const identity = [account?.email, account?.organization].filter(Boolean).join(" · ");
  const detail = account?.method === "api-key" ? translate("engines.account.apiKey") : identity;
  return (
    <p className="flex min-w-0 items-center gap-1.5">
      <CircleCheck className="text-success" />
      <span className="wrap-anywhere min-w-0">
        {translate("engines.account.connected")}
        {detail && ` · ${detail}`}
      </span>
    </p>
  );
}
