import "@/ui/page.css";
import type { ReactElement } from "react";
import { createRoot } from "react-dom/client";
import { AppRoot, ScreenErrorBoundary, SignInScreen } from "@/frame";
import { loadBrand } from "@/lib/brand/brand";
import { setLanguage } from "@/lib/language/translate";
import { installPhoneLinkHandler } from "@/lib/links/in-app-browser";
import { fetchAuthSession, takeEmailParam, takeHashCode } from "@/lib/session/session-client";
import { readStoredSkin, setAppSkin } from "@/lib/skins/skins";
import { bootBackend } from "@/orvane/backend/boot";

setLanguage(navigator.language);
setAppSkin(readStoredSkin());
installPhoneLinkHandler();
await bootBackend();
const [screen] = await Promise.all([chooseRootScreen(), loadBrand()]);
const root = document.getElementById("root");
if (root) createRoot(root).render(<ScreenErrorBoundary>{screen}</ScreenErrorBoundary>);

async function chooseRootScreen(): Promise<ReactElement> {
  if (location.pathname === "/pair") {
    return <SignInScreen initialCode={takeHashCode()} initialEmail={takeEmailParam()} />;
  }
  const session = await fetchAuthSession();
  return session.kind === "unauthenticated" ? <SignInScreen reason={session.error} /> : <AppRoot />;
}
