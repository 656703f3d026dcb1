import { ignored } from "@shared/errors/ignored";
import { phonePlugin } from "@/lib/bridge/bridge";
import { relativeLuminance } from "@/lib/skins/luminance";

const SPLASH_FADE_MS = 220;

/** Adapts the phone's status bar to the current skin and sets up its keyboard. Does nothing outside the phone app. */
export async function setupPhoneChrome(): Promise<void> {
  const statusBar = phonePlugin("StatusBar");
  const keyboard = phonePlugin("Keyboard");
  const updateStatusBarStyle = () => statusBar?.setStyle({ style: isAppColorDark() ? "DARK" : "LIGHT" });
  new MutationObserver(() => updateStatusBarStyle()?.catch(ignored("the status bar only keeps its old style"))).observe(
    document.documentElement,
    {
      attributeFilter: ["data-skin"],
    },
  );
  if (keyboard) addEventListener("resize", keepFocusedFieldInView);
  await Promise.allSettled([
    updateStatusBarStyle(),
    statusBar?.setOverlaysWebView({ overlay: true }),
    // Shrink the whole page, not only its body: sheets and dialogs are positioned in the window, and would be covered.
    keyboard?.setResizeMode({ mode: "native" }),
    keyboard?.setScroll({ isDisabled: true }),
  ]);
}

/**
 * The window shrinks when the keyboard opens, which can hide the focused field. The phone does not scroll to the field
 * itself, because `setScroll` has disabled that.
 */
function keepFocusedFieldInView(): void {
  const field = document.activeElement;
  if (field?.matches("input, textarea, [contenteditable]")) field.scrollIntoView({ block: "center" });
}

export function hideSplashScreen(): void {
  phonePlugin("SplashScreen")
    ?.hide({ fadeOutDuration: SPLASH_FADE_MS })
    .catch(ignored("the phone hides it by itself after a while"));
}

/** Whether the skin's background is dark. A colour that is not written as "#rrggbb" counts as dark. */
function isAppColorDark(): boolean {
  const colour = getComputedStyle(document.documentElement).getPropertyValue("--color-app");
  return relativeLuminance(colour.trim()) < 0.5;
}
