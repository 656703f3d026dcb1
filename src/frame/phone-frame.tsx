import { useEffect, useEffectEvent } from "react";
import { BotSettingsHost } from "@/bot-settings";
import { ComputerPanelHost } from "@/computer";
import { InspectorHost } from "@/inspector";
import { memo } from "@/lib/language/use-language";
import { runBackHandler } from "@/lib/overlays/back-handlers";
import { onPhoneBackButton } from "@/lib/phone/back-button";
import { type PhoneTab, phoneNav } from "@/lib/phone/phone-nav";
import { PhoneScreens } from "@/phone";
import { useStore } from "@/store";
import { CentralArea } from "./central/central-area";
import { useVmWorkspace } from "./central/vm-workspace";
import { closeOpenOverlay } from "./close-overlay";
import { ComputerAskGate } from "./computer-ask/computer-ask-gate";
import { CommandPalette } from "./palette/command-palette";
import { Shortcuts } from "./shortcuts/shortcuts";
import { WindowCaptionButtons } from "./window-caption-buttons";

/** The phone layout. It shows one screen at a time, with some of the desktop layout's overlays. */
export function PhoneFrame({ screen }: { readonly screen: PhoneTab }) {
  useBackButton(screen === "home");
  return (
    <div className="phone-shell h-full">
      <PhoneScreens screen={screen} chat={<ChatScreen />} />
      <ComputerAskGate />
      <Shortcuts />
      <CommandPalette onChosen={phoneNav.openChat} />
      <WindowCaptionButtons />
    </div>
  );
}

/** The phone's back button closes what is on top before it leaves the screen. */
function useBackButton(isFirstScreen: boolean): void {
  const store = useStore();
  const isFirst = useEffectEvent(() => isFirstScreen);
  useEffect(
    () =>
      onPhoneBackButton(
        () => runBackHandler() || closeOpenOverlay(store),
        () => isFirst(),
      ),
    [store],
  );
}

/** Memoised, so that the chat does not render again when another screen slides over it. */
const ChatScreen = memo(function ChatScreen() {
  return (
    <>
      <CentralArea />
      <ComputerPanelHost onOpenWorkspace={useVmWorkspace().open} />
      <BotSettingsHost />
      <InspectorHost />
    </>
  );
});
