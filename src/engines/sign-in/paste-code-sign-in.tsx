import { ExternalLink } from "lucide-react";
import { type FormEvent, useState } from "react";
import { allowedSignInUrl } from "@/lib/engines/sign-in-address";
import { translate } from "@/lib/language/translate";
import { Button, ButtonLink, ErrorLine, TextField } from "@/ui";
import { CancelButton, ExpiryLine, FlowResult } from "./flow-parts";
import { useAuthFlow } from "./use-auth-flow";

const MIN_CODE_LENGTH = 8;

/** Signs an engine in with a code that the maker's page shows after the user has signed in there. */
export function PasteCodeSignIn({ instanceId }: { readonly instanceId: string }) {
  const { flow, busy, error, start, finish, cancel } = useAuthFlow(instanceId, {
    polls: false,
    title: translate("engineSetup.claude.start"),
  });
  const [code, setCode] = useState("");
  const isWaiting = flow?.phase === "waiting";
  const signInUrl = isWaiting ? allowedSignInUrl(flow.authorizationUrl) : null;
  const isStarting = busy === "start";
  const isFinishing = busy === "finish";
  const isReady = code.trim().length >= MIN_CODE_LENGTH && (!busy || isFinishing);
  const fieldId = `claude-code-${instanceId}`;

  function submit(event: FormEvent) {
    event.preventDefault();
    if (isReady) finish(code.trim(), () => setCode(""));
  }
  return (
    <div data-claude-sign-in="" className="grid grid-cols-1 gap-3">
      {flow && !isWaiting && <FlowResult flow={flow} connected={translate("engineSetup.claude.connected")} />}
      {isWaiting && signInUrl && (
        <>
          <ButtonLink variant="accent" size="large" icon={<ExternalLink />} href={signInUrl}>
            {translate("engineSetup.claude.open")}
          </ButtonLink>
          <form className="grid grid-cols-1 gap-2" onSubmit={submit}>
            <label htmlFor={fieldId} className="font-medium">
              {translate("engineSetup.claude.codeLabel")}
            </label>
            <TextField
              id={fieldId}
              value={code}
              autoComplete="off"
              spellCheck={false}
              className="font-mono"
              onChange={({ target }) => setCode(target.value)}
            />
            <Button type="submit" size="large" busy={isFinishing} disabled={!isReady}>
              {translate(isFinishing ? "engineSetup.claude.finishing" : "engineSetup.claude.finish")}
            </Button>
          </form>
          <ExpiryLine flow={flow} />
          <p className="text-ink-secondary text-sm">{translate("engineSetup.claude.security")}</p>
        </>
      )}
      {isWaiting && !signInUrl && <ErrorLine text={translate("engineSetup.claude.invalidChallenge")} />}
      {isWaiting && <CancelButton busy={busy} cancel={cancel} />}
      {!isWaiting && flow?.phase !== "succeeded" && (
        <Button
          variant="accent"
          size="large"
          busy={isStarting}
          disabled={busy !== undefined && !isStarting}
          onClick={() => start(() => setCode(""))}
        >
          {translate(isStarting ? "engineSetup.claude.starting" : "engineSetup.claude.start")}
        </Button>
      )}
      <ErrorLine text={error} />
    </div>
  );
}
