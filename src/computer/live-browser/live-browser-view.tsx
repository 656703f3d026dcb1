import { Globe, Hand } from "lucide-react";
import { useCallback, useEffect, useRef, useState } from "react";
import { useObservable } from "@/lib/observable/observable";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";
import { Banner, Button, Dialog, LoadingPicture, useQuestion } from "@/ui";
import { BrowserProfilesMenu, GUEST_PROFILE } from "./browser-profiles-menu";
import { BrowserToolbar } from "./browser-toolbar";
import type { BrowserInputEvent } from "./input-event";
import { LiveBrowserFrame } from "./live-browser-frame";
import { BROWSER_RECONNECTING_TEXT, LiveBrowserSession, type LiveBrowserState } from "./live-browser-session";
import { TypingDialog } from "./typing-dialog";

interface LiveBrowserViewProps {
  readonly bot: Bot;
}

/** The live view of the bot's own browser. The user can take control of it. Key it by the bot. */
export function LiveBrowserView({ bot }: LiveBrowserViewProps) {
  const session = useLiveBrowserSession(bot);
  return session ? <SessionView bot={bot} session={session} /> : null;
}

/** Each profile has its own browser, so a change of the profile opens a new session. */
function useLiveBrowserSession({ id, browserProfile }: Bot): LiveBrowserSession | undefined {
  const [session, setSession] = useState<LiveBrowserSession>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: `browserProfile` only opens a new session
  useEffect(() => {
    const opened = new LiveBrowserSession(id);
    setSession(opened);
    return () => opened.close();
  }, [id, browserProfile]);
  return session;
}

function SessionView({ bot, session }: { readonly bot: Bot; readonly session: LiveBrowserSession }) {
  const state = useObservable(session.state);
  const { frame, isConnected, control, isPending, message } = state;
  const profiles = useAppStore(({ config }) => config?.browserProfiles);
  const [dialog, setDialog] = useState<"profiles" | "typing">();
  const [ask, question] = useQuestion();
  const view = useRef<HTMLDivElement>(null);
  const addressField = useRef<HTMLInputElement>(null);
  const driving = control.controlling && isConnected && !isPending;
  const sendInput = useCallback((event: BrowserInputEvent) => session.sendInput(event), [session]);
  const closeDialog = () => setDialog(undefined);

  async function restart() {
    const isConfirmed = await ask({
      title: "Restart this profile’s browser?",
      body: "Open tabs will close. Saved logins are kept. Stop any bots using it first.",
      confirmLabel: "Restart browser",
      tone: "danger",
    });
    if (isConfirmed) await session.runAction({ type: "restart" });
  }
  function enterFullScreen() {
    const showFullScreenError = () => session.showMessage("Full screen is unavailable in this browser.");
    if (view.current?.requestFullscreen) view.current.requestFullscreen().catch(showFullScreenError);
    else showFullScreenError();
  }

  return (
    <div ref={view} className="flex min-h-0 flex-1 flex-col bg-panel">
      <BrowserToolbar
        session={session}
        state={state}
        driving={driving}
        profileLabel={profileLabel(bot, profiles)}
        addressField={addressField}
        onFullScreen={enterFullScreen}
        onOpenProfiles={() => setDialog("profiles")}
        onOpenTyping={() => setDialog("typing")}
        onRestart={restart}
      />
      {message && (
        <div className="p-2.5">
          <Banner
            tone={message === BROWSER_RECONNECTING_TEXT ? "accent" : "danger"}
            action={!isConnected && <Button onClick={() => session.reconnect()}>Reconnect</Button>}
          >
            {message}
          </Banner>
        </div>
      )}
      <div className="grid min-h-0 flex-1 place-items-center overflow-hidden bg-inset">
        {frame ? (
          <LiveBrowserFrame
            frame={frame}
            viewport={state.viewport}
            driving={driving}
            input={sendInput}
            acknowledge={(shown) => session.acknowledgeFrame(shown)}
            onDecodeError={(broken) => session.reportBrokenFrame(broken)}
            onReturnToToolbar={() => addressField.current?.focus()}
          />
        ) : (
          <Placeholder {...state} />
        )}
      </div>
      {dialog === "profiles" && (
        <Dialog title="Browser profiles" closeLabel="Close browser profiles" onClose={closeDialog}>
          <BrowserProfilesMenu
            bot={bot}
            disabled={isPending || control.held}
            onProfileChanged={() => {
              closeDialog();
              session.reconnect();
            }}
          />
        </Dialog>
      )}
      {dialog === "typing" && (
        <TypingDialog
          driving={driving}
          onType={(text) => session.sendInput({ type: "input_keyboard", eventType: "char", text })}
          onClose={closeDialog}
        />
      )}
      {question}
    </div>
  );
}

const NOTE = "flex items-center gap-2 p-6 text-ink-secondary";

/** Shown in place of the live view while it is unavailable. */
function Placeholder({ isConnected, control, message }: LiveBrowserState) {
  if (control.held) {
    return (
      <p className={NOTE}>
        <Hand /> Live view paused for human control
      </p>
    );
  }
  if (message === BROWSER_RECONNECTING_TEXT) return <LoadingPicture label="Reconnecting…" />;
  if (message && !isConnected) {
    return (
      <p className={NOTE}>
        <Globe /> Browser disconnected
      </p>
    );
  }
  return <LoadingPicture label="Opening the live browser…" />;
}

function profileLabel(
  { name, browserProfile }: Bot,
  profiles: readonly { readonly id: string; readonly name: string }[] = [],
): string {
  if (browserProfile === GUEST_PROFILE) return "Temporary browser";
  return profiles.find(({ id }) => id === browserProfile)?.name ?? `${name}’s own browser`;
}
