import { type FormEvent, type ReactNode, type Ref, useRef, useState } from "react";
import { withAsciiDigits } from "@/lib/language/ascii-digits";
import { legalPageUrl, openLink } from "@/lib/links/open-link";
import { useAction } from "@/lib/local-api/use-action";
import type { SignInResult } from "@/lib/session/identity";
import {
  describeThisDevice,
  newClientId,
  requestDevicePairing,
  signInWithPassword,
  signUpByEmail,
  startEmailSignIn,
  verifyEmailCode,
} from "@/lib/session/session-client";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button } from "@/ui/button";
import { TextField } from "@/ui/text-field";
import { storeCodeSentTo } from "./code-sent-to";

const LABEL_MAX = 80;

export function KeyForm({ initialKey, children }: { readonly initialKey: string; readonly children?: ReactNode }) {
  const [key, setKey] = useState(initialKey);
  const [attemptId, setAttemptId] = useState(newClientId);
  const [label, setLabel] = useDeviceLabel();
  const { isBusy, error, submit } = useSubmit(() => requestDevicePairing({ code: key, label, attemptId }), openApp);
  const isLongEnough = (key.match(/[a-z0-9]/gi)?.length ?? 0) >= 12;
  return (
    <Form
      onSubmit={submit}
      error={error}
      isReady={isLongEnough}
      isBusy={isBusy}
      action={isBusy ? "Connecting…" : "Connect"}
      aside={children}
    >
      <Field label="API key">
        <TextField
          value={key}
          onChange={(event) => {
            setKey(event.target.value);
            setAttemptId(newClientId());
          }}
          placeholder="Paste your personal access token"
          autoComplete="off"
          autoCapitalize="none"
          spellCheck={false}
          autoFocus
          className="font-mono *:uppercase *:placeholder:normal-case"
        />
      </Field>
      <DeviceField label={label} onLabel={setLabel} />
    </Form>
  );
}

interface EmailProps {
  readonly email: string;
  readonly onEmail: (email: string) => void;
  readonly children?: ReactNode;
}

export function PasswordForm({ email, onEmail, children }: EmailProps) {
  const [password, setPassword] = useState("");
  const [label, setLabel] = useDeviceLabel();
  const { isBusy, error, submit } = useSubmit(() => signInWithPassword({ email, password, label }), openApp);
  return (
    <Form
      onSubmit={submit}
      error={error}
      isReady={email.includes("@") && password !== ""}
      isBusy={isBusy}
      action={isBusy ? "Signing in…" : "Sign in"}
      aside={children}
    >
      <EmailField email={email} onEmail={onEmail} autoFocus={email === ""} />
      <Field label="Password">
        <TextField
          type="password"
          autoComplete="current-password"
          autoFocus={email !== ""}
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
      </Field>
      <DeviceField label={label} onLabel={setLabel} />
    </Form>
  );
}

interface EmailFormProps extends EmailProps {
  readonly isSignUp: boolean;
  /** The address that the code was sent to. Editing the address restarts the flow. */
  readonly codeSentTo: string | undefined;
  readonly onCodeSentTo: (email: string | undefined) => void;
}

/** Sign-in or sign-up by email, in two steps: request a code, then enter it. */
export function EmailForm({ isSignUp, email, onEmail, codeSentTo, onCodeSentTo, children }: EmailFormProps) {
  const [code, setCode] = useState("");
  const [label, setLabel] = useDeviceLabel();
  const emailField = useRef<HTMLInputElement>(null);
  const isCodeSent = codeSentTo !== undefined;
  const { isBusy, error, submit, clearError } = useSubmit(
    () => {
      if (isCodeSent) return verifyEmailCode({ email, code: withAsciiDigits(code), label });
      return isSignUp ? signUpByEmail(email, true) : startEmailSignIn(email);
    },
    () => (isCodeSent ? openApp() : onCodeSentTo(email)),
  );
  const discardCode = () => {
    onCodeSentTo(undefined);
    setCode("");
    clearError();
  };
  const resendCode = () => {
    discardCode();
    emailField.current?.focus();
  };
  const hasCode = (withAsciiDigits(code).match(/\d/g)?.length ?? 0) >= 6;
  return (
    <Form
      onSubmit={submit}
      error={error}
      isReady={email.includes("@") && (!isCodeSent || hasCode)}
      isBusy={isBusy}
      action={emailAction(isSignUp, isCodeSent, isBusy)}
      aside={isCodeSent ? <TextButton onClick={resendCode}>Send a new code</TextButton> : children}
    >
      <EmailField
        ref={emailField}
        autoFocus
        email={email}
        onEmail={(next) => {
          onEmail(next);
          discardCode();
        }}
      />
      {isCodeSent && (
        <>
          <Field label="Code from the email">
            <TextField
              value={code}
              onChange={(event) => setCode(event.target.value)}
              placeholder="123456"
              inputMode="numeric"
              autoComplete="one-time-code"
              autoFocus
              className="font-mono"
            />
          </Field>
          <DeviceField label={label} onLabel={setLabel} />
        </>
      )}
      {isSignUp && !isCodeSent && <Terms />}
    </Form>
  );
}

function emailAction(isSignUp: boolean, isCodeSent: boolean, isBusy: boolean): string {
  if (!isCodeSent) {
    if (isBusy) return "Sending…";
    return isSignUp ? "Create account" : "Send code";
  }
  if (isSignUp) return isBusy ? "Creating your account…" : "Confirm and create account";
  return isBusy ? "Signing in…" : "Sign in";
}

function Terms() {
  const open = (tab: "terms" | "privacy") => openLink(legalPageUrl(APP_CONFIG.webUrl, tab));
  return (
    <p className="text-sm text-ink-secondary">
      By creating an account you agree to the <TextButton onClick={() => open("terms")}>Terms of Service</TextButton>{" "}
      and <TextButton onClick={() => open("privacy")}>Privacy Policy</TextButton>.
    </p>
  );
}

/** A button that looks like a text link. */
export function TextButton({ onClick, children }: { readonly onClick: () => void; readonly children: ReactNode }) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="rounded-xs font-medium text-accent-text underline-offset-2 hover:underline"
    >
      {children}
    </button>
  );
}

interface FormProps {
  readonly onSubmit: (event: FormEvent) => void;
  readonly isReady: boolean;
  readonly isBusy: boolean;
  readonly action: string;
  readonly error: string;
  /** A secondary action beside the submit button. */
  readonly aside?: ReactNode;
  readonly children: ReactNode;
}

function Form({ onSubmit, isReady, isBusy, action, error, aside, children }: FormProps) {
  return (
    <form noValidate onSubmit={onSubmit} className="flex flex-col gap-4">
      {children}
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <Button type="submit" variant="accent" size="large" disabled={!isReady} busy={isBusy}>
          {action}
        </Button>
        {aside}
      </div>
      {error && (
        <p role="alert" className="text-danger">
          {error}
        </p>
      )}
    </form>
  );
}

function Field({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the input is passed as children
    <label className="flex flex-col gap-1.5">
      <span className="font-medium">{label}</span>
      {children}
    </label>
  );
}

interface EmailFieldProps extends EmailProps {
  readonly ref?: Ref<HTMLInputElement>;
  readonly autoFocus: boolean;
}

function EmailField({ email, onEmail, ...fieldProps }: EmailFieldProps) {
  return (
    <Field label="Email">
      <TextField
        type="email"
        autoComplete="email"
        value={email}
        onChange={(event) => onEmail(event.target.value)}
        {...fieldProps}
      />
    </Field>
  );
}

function DeviceField({ label, onLabel }: { readonly label: string; readonly onLabel: (label: string) => void }) {
  return (
    <Field label="This device">
      <TextField value={label} maxLength={LABEL_MAX} onChange={(event) => onLabel(event.target.value)} />
    </Field>
  );
}

function useDeviceLabel() {
  return useState(() => describeThisDevice().slice(0, LABEL_MAX));
}

/** Submits a form, one request at a time. On failure the inputs are kept and `error` is set. */
function useSubmit(send: () => Promise<SignInResult>, onDone: () => void) {
  const { isRunning: isBusy, error, run, clearError } = useAction({ isQuiet: true });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void run(async () => {
      const result = await send();
      if (!result.ok) throw new Error(result.error);
      onDone(); // also runs if the user has switched to another sign-in method meanwhile
    });
  };
  return { isBusy, error, submit, clearError };
}

function openApp(): void {
  storeCodeSentTo(undefined);
  location.replace("/");
}
