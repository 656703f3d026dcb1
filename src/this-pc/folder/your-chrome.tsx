import { Globe } from "lucide-react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { openExternalLink } from "@/lib/links/open-link";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, StatusTag, TextLink } from "@/ui";
import { SettingLine } from "./setting-line";

export interface YourChromeProps {
  readonly isConnected: boolean;
  readonly onChange: (result: Promise<unknown> | undefined) => void;
}

/** Whether bots can work in the user's own browser, and how to add the extension that lets them. */
export function YourChrome({ isConnected, onChange }: YourChromeProps) {
  if (isConnected) {
    return (
      <SettingLine
        icon={<Globe />}
        title="Your Chrome"
        detail={'Say "use my browser" to work in your tabs'}
        hint={'Say "use my browser" and bots work in the tab you are looking at, with your logins.'}
      >
        <StatusTag tone="success">Connected</StatusTag>
      </SettingLine>
    );
  }
  const installManually = (
    <TextLink
      title="In Chrome open chrome://extensions, turn on Developer mode, click Load unpacked and pick this folder"
      onClick={() => onChange(desktopBridge()?.localComputer?.showChromeExtension())}
    >
      install manually
    </TextLink>
  );
  return (
    <SettingLine
      icon={<Globe />}
      title="Your Chrome"
      detail={<>Extension not connected · {installManually}</>}
      hint="Add the Orvane extension so bots can work in your Chrome tabs, fast and precise. Keep Chrome open; it connects by itself."
    >
      {APP_CONFIG.chromeExtensionUrl && (
        <Button onClick={() => openExternalLink(APP_CONFIG.chromeExtensionUrl)}>Add</Button>
      )}
    </SettingLine>
  );
}
