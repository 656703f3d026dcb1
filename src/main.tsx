import "@shared/values/zod-without-eval"; // before any schema is created
import "@/ui/page.css";
import { ignored } from "@shared/errors/ignored";
import { guardRepeatedInput } from "@shared/input/repeated-input";
import type { ReactElement } from "react";
import { createRoot } from "react-dom/client";
import { AppRoot, CrashPage, ScreenErrorBoundary, StartingScreen } from "@/frame";
import { loadBrand } from "@/lib/brand/brand";
import { startDraftPersistence } from "@/lib/drafts/drafts";
import { isMacPlatform } from "@/lib/keyboard/mac-platform";
import { loadLaterMessages, setLanguage } from "@/lib/language/translate";
import { installPhoneLinkHandler } from "@/lib/links/in-app-browser";
import { steadyCaretWhenIdle } from "@/lib/motion/steady-caret";
import { hideSplashScreen, setupPhoneChrome } from "@/lib/phone/app-chrome";
import { pendingShare, subscribeShares } from "@/lib/phone/incoming-shares";
import { startStoreUpdateWatch } from "@/lib/phone/store-update";
import { serveCodeAppSession } from "@/lib/session/code-session";
import { getToken } from "@/lib/session/identity";
import { fetchAuthSession, takeEmailParam, takeHashCode } from "@/lib/session/session-client";
import { APP_CONFIG, IS_TEST_START } from "@/lib/settings/app-config";
import { followAppSkin } from "@/lib/skins/skins";
import { followDay } from "@/lib/time/follow-day";
import { explainChunkErrors, loadChunks } from "@/lib/updates/chunk-errors";
import { bootBackend } from "@/orvane/backend/boot";
import { currentConfig } from "@/orvane/backend/routes/config";
import { NoticeHost } from "@/ui";
import { readRepliesAloud } from "@/voice";

await waitForDocument();
guardRepeatedInput();
followAppSkin();
followDay();
steadyCaretWhenIdle();
explainChunkErrors();
if (!isMacPlatform()) document.documentElement.dataset.scrollbars = "plain";
installPhoneLinkHandler();
// Subscribe at start-up, because a share may arrive before the phone's screens have loaded.
subscribeShares((payload) => pendingShare.change({ payload }));
const root = createRoot(document.getElementById("root") ?? document.body);
const isGallery = IS_TEST_START && location.pathname === "/gallery";
const screen = isGallery ? startGallery() : startApp();
// Load the language before rendering, so that no text appears in English first.
await setLanguage(currentConfig().language || navigator.language);
showScreen(<StartingScreen />);
showScreen(await screen.catch((reason: unknown) => <CrashPage reason={reason} componentStack="" />));
requestAnimationFrame(hideSplashScreen);
startStoreUpdateWatch();
void loadTabHandling();
// Copying and Ctrl+A are handled synchronously, so their code must be loaded beforehand. Ctrl+A can come first.
for (const event of ["selectstart", "keydown"]) {
  document.addEventListener(event, () => void loadCopying(), { once: true });
}

/** Waits for the end of the document and its styles. An async script can run before they have loaded. */
async function waitForDocument(): Promise<void> {
  const styles = document.querySelector<HTMLLinkElement>("link[rel=stylesheet]");
  // Styles that failed to load have no sheet either. Their own event may be over, so wait for the window's too.
  if (styles && !styles.sheet && document.readyState !== "complete") {
    await new Promise((resolve) => {
      styles.addEventListener("load", resolve);
      addEventListener("load", resolve);
    });
  }
  if (document.readyState !== "loading") return;
  await new Promise((resolve) => document.addEventListener("DOMContentLoaded", resolve));
}

function showScreen(shown: ReactElement): void {
  root.render(
    <>
      <ScreenErrorBoundary>{shown}</ScreenErrorBoundary>
      <NoticeHost />
    </>,
  );
}

/**
 * Makes Tab continue in place after a removed control. This loads right after the first screen and not on first use,
 * because its listener must come before those of dialogs, which handle Tab themselves.
 */
async function loadTabHandling(): Promise<void> {
  const loading = import("@/lib/overlays/lost-focus");
  await loading.then(({ continueTabFromLostFocus }) => continueTabFromLostFocus(), ignored("Tab works without it"));
}

async function loadCopying(): Promise<void> {
  await import("@/markdown/copying/copy-rich-text").catch(ignored("the browser copies text itself"));
}

async function startGallery(): Promise<ReactElement> {
  const [{ loadGallery }] = await Promise.all([import("@/gallery/load-gallery"), loadLaterMessages()]);
  return loadGallery(new URLSearchParams(location.search));
}

async function startApp(): Promise<ReactElement> {
  await bootBackend();
  serveCodeAppSession();
  readRepliesAloud();
  if (IS_TEST_START) await exposeSdkClient();
  const [screen] = await Promise.all([chooseRootScreen(), loadBrand(), startDraftPersistence(), setupPhoneChrome()]);
  return screen;
}

async function exposeSdkClient(): Promise<void> {
  const { createZendrel } = await import("@/orvane/sdk/client");
  window.orvaneSdk = createZendrel({ backendUrl: APP_CONFIG.backendUrl, getToken });
}

async function chooseRootScreen(): Promise<ReactElement> {
  const isPairing = location.pathname === "/pair";
  const session = isPairing ? undefined : await fetchAuthSession();
  if (session && session.kind !== "unauthenticated") return <AppRoot />;
  const { SignInScreen } = await loadChunks(() => import("@/frame/sign-in/sign-in-screen"));
  return session ? (
    <SignInScreen reason={session.error} />
  ) : (
    <SignInScreen initialCode={takeHashCode()} initialEmail={takeEmailParam()} />
  );
}
