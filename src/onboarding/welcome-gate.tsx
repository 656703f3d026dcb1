import { Suspense, useDeferredValue, useState } from "react";
import { isRemoteClient } from "@/lib/bridge/bridge";
import { lazy } from "@/lib/language/use-language";
import { emailGatePassed } from "@/lib/onboarding/email-gate";
import { onboardingDue } from "@/lib/onboarding/onboarding-record";
import { type AppState, useAppStore, useDispatch } from "@/store";

const WelcomeFlow = lazy(async () => ({ default: (await import("./welcome-flow")).WelcomeFlow }));

/** Shows the welcome flow to a new user, and again when the settings ask for it. */
export function WelcomeGate() {
  const [isDismissed, setDismissed] = useState(false);
  const [legacyDone] = useState(emailGatePassed);
  const isNew = useAppStore(({ config }) => onboardingDue(config, { remoteClient: isRemoteClient(), legacyDone }));
  const isReplayed = useAppStore(({ welcomeOpen }) => welcomeOpen);
  const isHeldBack = useAppStore(isManagingOrganization);
  const dispatch = useDispatch();
  const isDue = isNew && !isDismissed;
  const isOpen = (isDue || isReplayed) && !isHeldBack;
  // A deferred render waits for the flow's code instead of committing an empty fallback.
  const isReady = useDeferredValue(isOpen);

  function close() {
    setDismissed(true);
    dispatch({ type: "toggleWelcome", open: false });
    if (isDue) dispatch({ type: "toggleTour", open: true });
  }

  return <Suspense>{isOpen && isReady && <FlowWithFirstBot replay={!isDue} onDone={close} />}</Suspense>;
}

/**
 * Renders the flow for the bot that was first in the list when the flow opened, or that loaded first. The flow keeps
 * that bot, although new bots go to the top of the list.
 */
function FlowWithFirstBot(props: { readonly replay: boolean; readonly onDone: () => void }) {
  const first = useAppStore(({ bots }) => bots.find(({ hidden }) => !hidden)?.id);
  const [botId, setBotId] = useState(first);
  const bot = useAppStore(({ bots }) => bots.find(({ id }) => id === botId));
  if (!bot && botId !== first) setBotId(first);
  return <WelcomeFlow bot={bot} {...props} />;
}

/** Whether the settings show the organization. An invited user joins it there before the flow starts. */
function isManagingOrganization({ appSettingsOpen, appSettingsSection }: AppState): boolean {
  return appSettingsOpen && (appSettingsSection === "zoravarWorkspaces" || appSettingsSection === "organization");
}
