import { ignored } from "@shared/errors/ignored";
import { phonePlugin } from "@/lib/bridge/bridge";

/**
 * Handles presses of the phone's back button. If `handle` returns false, the app goes back one screen, or closes on the
 * first screen. Returns a function that removes the listener.
 */
export function onPhoneBackButton(handle: () => boolean, isFirstScreen: () => boolean): () => void {
  const app = phonePlugin("App");
  const listening = app?.addListener("backButton", () => {
    if (handle()) return;
    if (isFirstScreen()) app.exitApp().catch(ignored("the app stays open, as the user sees"));
    else history.back();
  });
  return () => {
    listening?.then(({ remove }) => remove()).catch(ignored("there is nothing to remove"));
  };
}
