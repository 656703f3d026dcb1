import { CircleCheck } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import type { EngineInstance } from "@/lib/records/engine-instance";
import { useStore } from "@/store";
import { Button, Disclosure, ErrorLine, useQuestion } from "@/ui";
import { CheckAccountButton } from "./check-account-button";
import { useAssignedBots, useSignOut } from "./engine-accounts";

/** The account of an engine that signed in with a device code, with a button that signs it out. */
export function EngineSignOutButton({ instance }: { readonly instance: EngineInstance }) {
  const { instanceId, snapshot, authentication } = instance;
  const assigned = useAssignedBots(instanceId);
  const { running, error, run } = useNamedAction<"check" | "sign-out">({ title: instance.displayName });
  const { checkInstances } = useStore();
  const requestSignOut = useSignOut(instanceId);
  const [ask, question] = useQuestion();
  const isSigningOut = running === "sign-out";
  const email = snapshot.account?.email;

  async function signOut() {
    const isConfirmed = await ask({
      title: translate("engineSetup.device.signOutTitle"),
      body: translate("engineSetup.device.signOutHint"),
      confirmLabel: translate("engineSetup.device.signOut"),
      tone: "danger",
    });
    if (isConfirmed) await run("sign-out", requestSignOut);
  }
  return (
    <section className="grid grid-cols-1 gap-2">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <p className="flex min-w-0 items-center gap-1.5">
          <CircleCheck className="text-success" />
          <span className="wrap-anywhere min-w-0">
            {translate("engineSetup.device.connectedAccount")}
            {email && ` · ${email}`}
          </span>
        </p>
        <CheckAccountButton
          busy={running === "check"}
          disabled={isSigningOut}
          onClick={() => void run("check", checkInstances)}
        />
      </div>
      {authentication?.signOut && (
        <Disclosure label={translate("engines.account.manage")}>
          <p className="text-ink-secondary text-sm">{translate("engineSetup.device.signOutHint")}</p>
          {assigned > 0 && (
            <p className="text-sm text-warning">
              {translate("engineSetup.device.signOutAssigned", { count: assigned })}
            </p>
          )}
          <Button
            className="justify-self-start"
            busy={isSigningOut}
            disabled={running === "check"}
            onClick={() => void signOut()}
          >
            {translate(isSigningOut ? "engineSetup.device.signingOut" : "engineSetup.device.signOut")}
          </Button>
        </Disclosure>
      )}
      <ErrorLine text={error} />
      {question}
    </section>
  );
}
