import { Check, Copy, ExternalLink } from "lucide-react";
import type { EngineAuthFlow } from "@/lib/engines/auth-flow";
import { codexDeviceUrl, isDeviceCode } from "@/lib/engines/sign-in-address";
import { translate } from "@/lib/language/translate";
import { Button, ButtonLink, ErrorLine, IconButton, Spinner, useCopy } from "@/ui";
import { CancelButton, ExpiryLine, FlowResult } from "./flow-parts";
import { useAuthFlow } from "./use-auth-flow";

const COPIED_MS = 2000;

/** Signs an engine in with a one-time code that the user types on the maker's page. */
export function DeviceCodeSignIn({ instanceId }: { readonly instanceId: string }) {
  const { flow, busy, error, start, cancel } = useAuthFlow(instanceId, {
    polls: true,
    title: translate("engineSetup.device.start"),
  });
  const isStarting = busy === "start";
  return (
    <div data-codex-device-sign-in="" className="grid grid-cols-1 gap-3">
      {flow && <DeviceCodePanel flow={flow} />}
      {flow?.phase === "waiting" && <CancelButton busy={busy} cancel={cancel} />}
      {flow?.phase !== "waiting" && flow?.phase !== "succeeded" && (
        <Button variant="accent" size="large" busy={isStarting} onClick={() => start()}>
          {translate(isStarting ? "engineSetup.device.starting" : "engineSetup.device.start")}
        </Button>
      )}
      <ErrorLine text={error} />
      <p className="text-ink-secondary text-sm">{translate("engineSetup.device.enableHint")}</p>
    </div>
  );
}

/** The code and the link to the page that accepts it, or the result of the sign-in. */
function DeviceCodePanel({ flow }: { readonly flow: EngineAuthFlow }) {
  const { isCopied, copy } = useCopy(COPIED_MS);
  if (flow.phase !== "waiting") return <FlowResult flow={flow} connected={translate("engineSetup.device.connected")} />;
  const { userCode } = flow;
  const signInUrl = codexDeviceUrl(flow.authorizationUrl);
  if (!signInUrl || !isDeviceCode(userCode))
    return <ErrorLine text={translate("engineSetup.device.invalidChallenge")} />;
  return (
    <>
      <p>{translate("engineSetup.device.enterCode")}</p>
      <div className="flex items-center justify-center gap-2 rounded-lg bg-inset p-3">
        <code className="select-all font-mono font-semibold text-2xl">{userCode}</code>
        <IconButton
          icon={isCopied ? <Check className="text-success" /> : <Copy />}
          label={translate("engineSetup.device.copyCode")}
          onClick={() => void copy(userCode)}
        />
      </div>
      <ButtonLink variant="accent" size="large" icon={<ExternalLink />} href={signInUrl}>
        {translate("engineSetup.device.openChatGPT")}
      </ButtonLink>
      <div className="grid gap-1">
        <p role="status" className="flex items-center gap-1.5 text-sm">
          <Spinner className="size-3.5" />
          {translate("engineSetup.device.waiting")}
        </p>
        <ExpiryLine flow={flow} />
      </div>
      <p className="text-ink-secondary text-sm">{translate("engineSetup.device.security")}</p>
    </>
  );
}
