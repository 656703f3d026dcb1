import { StoreBanners } from "@/chat";
import { useIsCurrentScreen } from "../stack/phone-screen-stack";

/** The app's errors and notices, which the chat shows itself. */
export function ScreenBanners() {
  return useIsCurrentScreen() && <StoreBanners />;
}
