import type { ReactNode } from "react";
import { memo } from "@/lib/language/use-language";
import { type PhoneTab, phoneNav } from "@/lib/phone/phone-nav";
import { selectedBot, useAppStore } from "@/store";
import { PhoneHome } from "./home/phone-home";
import { PhoneOfflineBanner } from "./phone-offline-banner";
import { ShareTargetPicker } from "./share-target-picker";
import { PhoneScreenStack } from "./stack/phone-screen-stack";
import { StoreUpdateBanner } from "./store-update-banner";
import { PhoneThreadList } from "./threads/phone-thread-list";
import { useThreadPreviewRecorder } from "./threads/use-thread-preview-recorder";

export interface PhoneLayoutProps {
  readonly screen: PhoneTab;
  readonly chat: ReactNode;
}

/** Memoised, so that the home screen does not render again when another screen slides over it. */
const Home = memo(PhoneHome);

/** The phone's home, thread list and chat, with the banners above them. */
export default function PhoneLayout({ screen, chat }: PhoneLayoutProps) {
  // Group chats, and other views that replace the chat, open from the home screen instead of a thread list.
  const botId = useAppStore((state) => (state.activeView === "chat" ? selectedBot(state)?.id : undefined));
  useThreadPreviewRecorder(botId);
  return (
    <div className="flex h-full flex-col pt-[env(safe-area-inset-top)] pr-[env(safe-area-inset-right)] pl-[env(safe-area-inset-left)]">
      <div ref={publishBannerHeight}>
        <PhoneOfflineBanner />
        <StoreUpdateBanner />
      </div>
      <PhoneScreenStack
        screen={screen}
        onScreenChange={phoneNav.go}
        skipped={botId ? [] : ["threads"]}
        screens={{
          home: <Home />,
          threads: botId && <PhoneThreadList key={botId} botId={botId} />,
          chat,
        }}
      />
      <ShareTargetPicker />
    </div>
  );
}

/** Publishes the banners' height as a CSS variable, by which notices stay below the header and do not cover "Back". */
function publishBannerHeight(banners: HTMLElement | null): (() => void) | undefined {
  if (!banners) return undefined;
  const { style } = document.documentElement;
  const observer = new ResizeObserver(() => style.setProperty("--banner-height", `${banners.offsetHeight}px`));
  observer.observe(banners);
  return () => {
    observer.disconnect();
    style.removeProperty("--banner-height");
  };
}
