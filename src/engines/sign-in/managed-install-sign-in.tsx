import { useEffect, useState } from "react";
import type { EngineAuthFlow } from "@/lib/engines/auth-flow";
import { secureSignInUrl } from "@/lib/engines/sign-in-address";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { pollWhileVisible } from "@/lib/polling/poll-while-visible";
import type { EngineInstall, EngineInstance } from "@/lib/records/engine-instance";
import { useStore } from "@/store";
import { Button, Disclosure, ErrorLine, TextField } from "@/ui";
import { instancePath } from "../instance-path";
import { useRefreshEngine } from "../use-refresh-engine";

const POLL_INTERVAL_MS = 2000;
const BYTES_PER_MB = 1024 * 1024;
const REDIRECT_EXAMPLE = "http://127.0.0.1:51121/?code=…";

interface ManagedInstallProps {
  readonly instanceId: string;
  readonly managed: NonNullable<EngineInstall["managed"]>;
}

/** Downloads the engine to the server, which verifies it. */
export function ManagedInstall({ instanceId, managed }: ManagedInstallProps) {
  const { isRunning, error, run } = useAction({ key: `install engine ${instanceId}`, title: managed.label });
  const { refreshInstances } = useStore();
  const install = () =>
    run(() => fetchLocalApi(instancePath(instanceId, "install"), { method: "POST" }).finally(refreshInstances));
  return (
    <div className="grid grid-cols-1 gap-2">
      <Button variant="accent" size="large" busy={isRunning} onClick={() => void install()}>
        {isRunning ? translate("engineSetup.installing") : managed.label}
      </Button>
      <p className="text-ink-secondary text-sm">
        {translate("engineSetup.downloadNote", { mb: Math.ceil(managed.downloadBytes / BYTES_PER_MB) })}
      </p>
      <ErrorLine text={error} />
    </div>
  );
}

/**
 * Signs an engine in through the user's browser. If that runs on another computer than the engine, the user pastes the
 * address to which the sign-in page redirected.
 */
export function ManagedSignIn({ instance }: { readonly instance: EngineInstance }) {
  const { instanceId, snapshot } = instance;
  const { refreshInstances, refreshModels } = useStore();
  const refreshEngine = useRefreshEngine(instanceId);
  const { running, error, clearError, run } = useNamedAction<"sign-in" | "send">({ title: instance.displayName });
  const check = useAction();
  const [flowId, setFlowId] = useState<string>();
  const [redirect, setRedirect] = useState("");
  const isSigningIn = running === "sign-in";
  const isSending = running === "send";
  const isBusy = running !== undefined || check.isRunning;

  const isPolling = flowId !== undefined && !snapshot.authenticated;
  useEffect(() => {
    if (!isPolling) return undefined;
    return pollWhileVisible(() => void refreshInstances(), POLL_INTERVAL_MS);
  }, [isPolling, refreshInstances]);

  const startSignIn = () =>
    run("sign-in", async () => {
      check.clearError();
      const path = instancePath(instanceId, "auth/start");
      const { auth } = await fetchLocalApi<{ auth?: EngineAuthFlow }>(path, { method: "POST" });
      if (auth?.phase === "succeeded") return refreshEngine();
      const url = secureSignInUrl(auth?.authorizationUrl ?? null);
      if (!auth?.flowId || !url) throw new Error(translate("engineSetup.googleNoLink"));
      setFlowId(auth.flowId);
      openExternalLink(url);
    });
  const sendRedirect = () =>
    run("send", async () => {
      check.clearError();
      const json = { flowId, callbackUrl: redirect };
      await fetchLocalApi(instancePath(instanceId, "auth/complete"), { method: "POST", json });
      setRedirect((current) => (current === redirect ? "" : current));
      await refreshEngine();
    });
  const checkNow = () =>
    check.run(async () => {
      clearError();
      await refreshInstances();
      await refreshModels(instanceId);
    });

  function signInLabel(): string {
    if (isSigningIn) return translate("engineSetup.startingGoogle");
    return translate(flowId ? "engineSetup.openGoogleAgain" : "engineSetup.signInGoogle");
  }
  return (
    <div className="grid grid-cols-1 gap-2">
      <Button
        variant="accent"
        size="large"
        busy={isSigningIn}
        disabled={isBusy && !isSigningIn}
        onClick={() => void startSignIn()}
      >
        {signInLabel()}
      </Button>
      {isSigningIn && (
        <p role="status" className="text-ink-secondary text-sm">
          {translate("engineSetup.antigravitySlow")}
        </p>
      )}
      {flowId && (
        <>
          <Button size="large" busy={check.isRunning} onClick={() => void checkNow()}>
            {translate(check.isRunning ? "common.checking" : "engineSetup.finishedSignIn")}
          </Button>
          <Disclosure label={translate("engineSetup.otherComputer")}>
            <p className="text-ink-secondary text-sm">{translate("engineSetup.otherComputerHint")}</p>
            <TextField
              label={translate("engineSetup.otherComputerHint")}
              value={redirect}
              placeholder={REDIRECT_EXAMPLE}
              autoComplete="off"
              spellCheck={false}
              onChange={({ target }) => setRedirect(target.value)}
            />
            <Button
              size="large"
              busy={isSending}
              disabled={!isSending && (isBusy || !redirect.trim())}
              onClick={() => void sendRedirect()}
            >
              {translate(isSending ? "engineSetup.sending" : "engineSetup.sendRedirect")}
            </Button>
          </Disclosure>
        </>
      )}
      <ErrorLine text={error || check.error} />
    </div>
  );
}
