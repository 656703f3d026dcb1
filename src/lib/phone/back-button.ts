import { ignored } from "@shared/errors/ignored";
import { isRecord } from "@shared/values/is-record";
import { phonePlugin } from "@/lib/bridge/bridge";

/** How many phone screens the current history entry is above the first one; 0 for any other entry. */
export function phoneDepth(): number {
  const state: unknown = history.state;
  return isRecord(state) && typeof state.phoneDepth === "number" ? state.phoneDepth : 0;
}

/**
 * Follows the phone's back button. A press that `handle` does not handle goes one screen back, or leaves the app on the
 * first screen. Returns the function that stops it.
 */
export function onPhoneBackButton(handle: () => boolean): () => void {
  const app = phonePlugin("App");
  const listening = app?.addListener("backButton", () => {
    if (handle()) return;
    if (phoneDepth() > 0) history.back();
    else app.exitApp().catch(ignored("the app stays open, as the user sees"));
  });
  return () => {
    listening?.then(({ remove }) => remove()).catch(ignored("there is nothing to remove"));
  };
}
