import { ArrowLeft, Mail, ShieldAlert } from "lucide-react";
import type { SubmitEvent } from "react";
import { translate } from "@/lib/language/translate";
import { Button, ErrorLine, Field, TextField } from "@/ui";
import { accountStatusOf } from "./flow";
import { AlternativeRoute, type PairingVariant, StepButton, StepHeader } from "./step-layout";
import { accountErrorText, type PhonePairingController } from "./use-phone-pairing";

interface SignInStepProps {
  readonly controller: PhonePairingController;
  readonly variant: PairingVariant;
}

/** The sign-in to the account behind the secure address, with the Wi-Fi and Tailscale routes as alternatives. */
export function SignInStep({ controller, variant }: SignInStepProps) {
  const { account, accountError, accountBusy, busy, setupTimedOut, tailscaleAvailable } = controller;
  const status = accountStatusOf(account);
  const needsAttention = status === "unavailable" || status === "error" || setupTimedOut;
  return (
    <div className="grid gap-4">
      <Button variant="plain" icon={<ArrowLeft />} className="-ml-2.5 justify-self-start" onClick={controller.cancel}>
        {translate("phone.back")}
      </Button>
      <StepHeader
        icon={needsAttention ? <ShieldAlert /> : <Mail />}
        tone={needsAttention ? "warning" : "accent"}
        title={translate(needsAttention ? "phone.signIn.attention" : "phone.signIn.title")}
      >
        <Explanation controller={controller} />
      </StepHeader>
      {needsAttention ? (
        <StepButton className="justify-self-start" busy={accountBusy} onClick={() => void controller.retryAccount()}>
          {translate(accountBusy ? "remote.account.retrying" : "phone.signIn.retry")}
        </StepButton>
      ) : (
        <SignInForm controller={controller} />
      )}
      <ErrorLine text={accountErrorText(account, accountError) ?? ""} />
      <div className="flex items-center gap-3 text-ink-secondary text-sm before:flex-1 before:border-t after:flex-1 after:border-t">
        {translate("phone.signIn.or")}
      </div>
      {variant === "onboarding" && tailscaleAvailable && (
        <AlternativeRoute
          note={translate("phone.signIn.tailnetNote")}
          disabled={busy || accountBusy}
          onClick={controller.useTailscale}
        >
          {translate("remote.pairOverTailscale")}
        </AlternativeRoute>
      )}
      <AlternativeRoute
        note={translate("phone.signIn.wifiNote")}
        disabled={busy || accountBusy}
        onClick={controller.useLocal}
      >
        {translate("phone.signIn.wifiInstead")}
      </AlternativeRoute>
    </div>
  );
}

function Explanation({ controller: { account, setupTimedOut } }: Pick<SignInStepProps, "controller">) {
  const status = accountStatusOf(account);
  if (status === "unavailable") return translate("phone.signIn.unavailable");
  if (setupTimedOut) return <p role="alert">{translate("phone.signIn.timedOut")}</p>;
  if (status === "error") return account?.message || translate("phone.signIn.failed");
  return translate("phone.signIn.emailPrompt");
}

function SignInForm({ controller }: Pick<SignInStepProps, "controller">) {
  const { account, accountError, accountBusy, email, code, codeSent } = controller;
  const isComplete = codeSent ? code.length === 8 : /^\S+@\S+\.\S+$/.test(email.trim());

  function submit(event: SubmitEvent) {
    event.preventDefault();
    if (!isComplete || accountBusy) return;
    void (codeSent ? controller.verifyCode() : controller.requestCode());
  }

  return (
    <form className="grid max-w-90 gap-3" noValidate onSubmit={submit}>
      <Field label={translate("phone.signIn.email")}>
        {(id) => (
          <TextField
            // A new field takes the focus when the user wants to use another email.
            key={String(codeSent)}
            id={id}
            type="email"
            autoComplete="email"
            inputMode="email"
            placeholder="name@example.com"
            autoFocus
            value={email}
            // Read-only instead of disabled during the call, because a disabled field would lose focus.
            readOnly={accountBusy}
            disabled={codeSent}
            onChange={(event) => controller.setEmail(event.target.value)}
          />
        )}
      </Field>
      {codeSent && (
        <Field label={translate("phone.signIn.code")}>
          {(id) => (
            <TextField
              id={id}
              autoComplete="one-time-code"
              inputMode="numeric"
              placeholder="12345678"
              className="fact *:tracking-[0.3em]"
              autoFocus
              value={code}
              readOnly={accountBusy}
              onChange={(event) => controller.setCode(event.target.value)}
            />
          )}
        </Field>
      )}
      <div className="flex flex-wrap items-center gap-2">
        <StepButton type="submit" busy={accountBusy} disabled={!isComplete && !accountBusy}>
          {translate(submitLabel(accountBusy, codeSent))}
        </StepButton>
        {codeSent && (
          <Button variant="plain" size="large" disabled={accountBusy} onClick={controller.changeEmail}>
            {translate("phone.signIn.otherEmail")}
          </Button>
        )}
      </div>
      {codeSent && !accountErrorText(account, accountError) && (
        <p className="text-ink-secondary text-sm">{translate("phone.signIn.expires")}</p>
      )}
    </form>
  );
}

function submitLabel(isBusy: boolean, isCodeSent: boolean) {
  if (isBusy) return "phone.signIn.working";
  return isCodeSent ? "phone.signIn.verify" : "phone.signIn.sendCode";
}
