const MAC_PRIVACY = "x-apple.systempreferences:com.apple.preference.security?";

const PRIVACY_PAGES: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  darwin: {
    mic: `${MAC_PRIVACY}Privacy_Microphone`,
    screen: `${MAC_PRIVACY}Privacy_ScreenCapture`,
    speech: `${MAC_PRIVACY}Privacy_SpeechRecognition`,
    accessibility: `${MAC_PRIVACY}Privacy_Accessibility`,
  },
  win32: { mic: "ms-settings:privacy-microphone", speech: "ms-settings:privacy-speech" },
};

const STORAGE_PAGES: Readonly<Record<string, string>> = {
  darwin: "x-apple.systempreferences:com.apple.settings.Storage",
  win32: "ms-settings:storagesense",
};

/** Returns the URL of the system's privacy settings page for a permission, if there is one. */
export function privacyPage(pane: unknown, platform: string = process.platform): string | undefined {
  const pages = PRIVACY_PAGES[platform] ?? {};
  return typeof pane === "string" && Object.hasOwn(pages, pane) ? pages[pane] : undefined;
}

export function storagePage(platform: string = process.platform): string | undefined {
  return STORAGE_PAGES[platform];
}
