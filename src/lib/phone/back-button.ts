import { ignored } from "@shared/errors/ignored";
import { phonePlugin } from "@/lib/bridge/bridge";

/**
 * Follows the phone's back button. A press that `handle` does not handle goes one screen back, or leaves the app on the
 * first screen. Returns the function that stops it.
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
