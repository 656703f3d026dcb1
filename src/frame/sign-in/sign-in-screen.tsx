import { type ReactNode, useEffect, useState } from "react";
import { setAppMode } from "@/lib/app-mode/app-mode";
import { currentBrand } from "@/lib/brand/brand";
import { desktopBridge, isNativeIos, isNativeShell } from "@/lib/bridge/bridge";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { openExternalLink } from "@/lib/links/open-link";
import { useLoading } from "@/lib/loading/use-loading";
import { confirmPlatformReachable, onSignInElsewhere, restoreIdentity } from "@/lib/session/identity";
import { fetchAuthSession, visibleAuthError } from "@/lib/session/session-client";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Banner } from "@/ui/banner";
import { BrandMark } from "@/ui/brand-mark";
import { Button } from "@/ui/button";
import { readCodeSentTo, storeCodeSentTo } from "./code-sent-to";
import { type Environment, readEnvironment } from "./environment";
import { EmailForm, KeyForm, PasswordForm, TextButton } from "./forms";
import { headingOf, introOf, type SignInMode } from "./sign-in-texts";

const PLATFORM_POLL_MS = 5000;

interface SignInScreenProps {
  readonly initialCode?: string | undefined;
  readonly initialEmail?: string | undefined;
  /** Why the user is signed out, such as an expired session. */
  readonly reason?: string | undefined;
}

/** The whole page while signed out. Every sign-in method ends by reloading the app. */
export function SignInScreen({ initialCode, initialEmail = "", reason }: SignInScreenProps) {
  const isPhone = useIsPhoneLayout();
  const [environment, setEnvironment] = useState<Environment>();
  const [chosenMode, setMode] = useState<SignInMode | undefined>(initialCode === undefined ? undefined : "code");
  const [isConnected, setConnected] = useState(false);
  const [mailedTo, setMailedTo] = useState(readCodeSentTo);
  const [email, setEmail] = useState(initialEmail || (mailedTo ?? ""));
  // The "code sent" response can arrive after the user has edited the address.
  const codeSentTo = mailedTo === email ? mailedTo : undefined;

  useEffect(() => {
    desktopBridge()?.setUnreadCount?.(0); // The app icon would still show the previous user's count.
    readEnvironment().then((found) => {
      setEnvironment(found);
      setMode((mode) => mode ?? firstModeOf(found));
    });
    fetchAuthSession().then(({ kind }) => setConnected(kind === "session" || kind === "loopback"));
    return onSignInElsewhere(setConnected);
  }, []);

  const setCodeSentTo = (address: string | undefined) => {
    setMailedTo(address);
    storeCodeSentTo(address);
  };
  const mode = chosenMode ?? "email";
  const switchTo = (next: SignInMode) => {
    setMode(next);
    setCodeSentTo(undefined);
  };
  const offersSignUp = isNativeIos() && environment?.emailSignIn === true;
  const title = titleOf(environment, isPhone);
  const shownReason = isConnected || mode === "signup" ? undefined : visibleAuthError(reason);

  return (
    <main
      lang="en"
      className={`flex min-h-full flex-col items-center justify-center bg-app p-6 ${isPhone ? "phone-shell" : ""}`}
    >
      <div className="flex w-full max-w-88 flex-col gap-6">
        <header className="flex flex-col gap-3">
          <BrandMark className="mb-1 size-10" />
          <h1 className="text-2xl font-semibold">{isPhone ? title : headingOf(mode, title)}</h1>
          {isPhone && <p className="text-lg text-ink-secondary">Your team of agents, wherever you are.</p>}
          <p className="text-balance text-lg text-ink-secondary">{introOf(mode, codeSentTo)}</p>
        </header>

        {shownReason?.startsWith("Orvane is unreachable") ? (
          <Unreachable text={shownReason} isUnused={mode === "email" && email === ""} />
        ) : (
          shownReason && <p className="text-ink-secondary">{shownReason}</p>
        )}

        {isConnected && (
          <p className="text-lg">
            This browser is already connected.{" "}
            <a href="/" className="font-medium text-accent-text underline-offset-2 hover:underline">
              Open the app
            </a>
          </p>
        )}
        {!isConnected && chosenMode && (
          <>
            {mode === "code" && (
              <KeyForm initialKey={initialCode ?? ""}>
                {environment?.emailSignIn && (
                  <TextButton onClick={() => switchTo("email")}>Sign in with your email instead</TextButton>
                )}
              </KeyForm>
            )}
            {mode === "password" && (
              <PasswordForm email={email} onEmail={setEmail}>
                {environment?.emailSignIn && (
                  <TextButton onClick={() => switchTo("email")}>Email me a code instead</TextButton>
                )}
              </PasswordForm>
            )}
            {(mode === "email" || mode === "signup") && (
              <EmailForm
                key={mode}
                isSignUp={mode === "signup"}
                email={email}
                onEmail={setEmail}
                codeSentTo={codeSentTo}
                onCodeSentTo={setCodeSentTo}
              >
                {mode === "email" && environment?.passwordSignIn && codeSentTo === undefined && (
                  <TextButton onClick={() => switchTo("password")}>Sign in with a password instead</TextButton>
                )}
              </EmailForm>
            )}
            <Footer mode={mode} offersSignUp={offersSignUp} onMode={switchTo} />
          </>
        )}
      </div>
    </main>
  );
}

/**
 * Explains why the sign-in cannot be shown. Restarts the app once the platform responds, unless the user has begun to
 * sign in.
 */
function Unreachable({ text, isUnused }: { readonly text: string; readonly isUnused: boolean }) {
  const { loaded } = useLoading(confirmPlatformReachable, { isEnabled: isUnused, pollMs: PLATFORM_POLL_MS });
  const isBack = isUnused && loaded.value === true;
  // A link can open Code over this page. The app then starts in the mode in which the user has left Code.
  useEffect(() => desktopBridge()?.code?.onHidden(setAppMode), []);
  useEffect(() => (isBack ? restartApp() : undefined), [isBack]);
  return (
    <Banner tone="warning" action={<Button onClick={() => location.reload()}>Try again</Button>}>
      {text}
    </Banner>
  );
}

/**
 * Reloads the page. If Code covers the page, first waits until the user leaves Code: the user may be typing in its
 * frame, which the reload would end. Returns the function that stops waiting.
 */
function restartApp(): (() => void) | undefined {
  const restart = () => location.reload();
  const code = desktopBridge()?.code;
  if (!code) {
    restart();
    return undefined;
  }
  code.isVisible().then((isVisible) => {
    if (!isVisible) restart();
    else void restoreIdentity(); // Code needs to know who is signed in.
  }, restart);
  return code.onHidden(restart);
}

interface FooterProps {
  readonly mode: SignInMode;
  readonly offersSignUp: boolean;
  readonly onMode: (mode: SignInMode) => void;
}

function Footer({ mode, offersSignUp, onMode }: FooterProps) {
  if (!offersSignUp) {
    return (
      <FooterLine text="No account yet? Accounts are created on the web.">
        <TextButton onClick={() => openExternalLink(`${APP_CONFIG.webUrl}/auth?mode=signup`)}>
          Sign up on the web
        </TextButton>
      </FooterLine>
    );
  }
  return mode === "signup" ? (
    <FooterLine text="Already have an account?">
      <TextButton onClick={() => onMode("email")}>Sign in</TextButton>
    </FooterLine>
  ) : (
    <FooterLine text="New to Orvane?">
      <TextButton onClick={() => onMode("signup")}>Create an account</TextButton>
    </FooterLine>
  );
}

function FooterLine({ text, children }: { readonly text: string; readonly children: ReactNode }) {
  return (
    <footer className="border-t pt-4 text-ink-secondary">
      {text} {children}
    </footer>
  );
}

function firstModeOf(environment: Environment | undefined): SignInMode {
  if (environment?.emailSignIn) return "email";
  return environment?.passwordSignIn ? "password" : "code";
}

function titleOf(environment: Environment | undefined, isPhone: boolean): string {
  const { name } = currentBrand();
  if (isPhone) return `${name} Mobile`;
  return isNativeShell() ? name : (environment?.label ?? name);
}
