import { useState } from "react";
import { useAppStore, useDispatch } from "@/store";
import { SelectField } from "@/ui";
import { VoiceEngineSettings } from "@/voice/settings/voice-engine-settings";
import { installRemoteClient } from "../computers/remote-client";
import { ScriptedDesktop } from "../computers/scripted-desktop";
import { ProviderServer } from "../providers/provider-server";
import type { ScriptedState } from "../server/scripted-state";

/** The kinds of windows for which the card has different content. */
const WINDOWS = {
  linux: { label: "Linux", host: "xorg", isRemote: false },
  mac: { label: "Mac", host: "macos", isRemote: false },
  remote: { label: "Remote client", host: "xorg", isRemote: true },
  "remote-mac": { label: "Remote client on a Mac", host: "macos", isRemote: true },
} as const;

const desktop = new ScriptedDesktop();

export function setUpServer(state: ScriptedState): void {
  new ProviderServer(state);
  desktop.installBridge();
}

export function Screen() {
  const bot = useAppStore(({ bots }) => bots[0]);
  const dispatch = useDispatch();
  const [name, setName] = useState<keyof typeof WINDOWS>("linux");
  function choose(chosen: keyof typeof WINDOWS) {
    const { host, isRemote } = WINDOWS[chosen];
    desktop.setHost(host);
    if (isRemote) installRemoteClient(desktop);
    else desktop.installBridge();
    setName(chosen);
  }
  return (
    <main className="mx-auto grid w-full max-w-105 content-start gap-4 p-4">
      <SelectField label="Window" value={name} onChange={({ target }) => choose(target.value as keyof typeof WINDOWS)}>
        {Object.entries(WINDOWS).map(([id, { label }]) => (
          <option key={id} value={id}>
            {label}
          </option>
        ))}
      </SelectField>
      {bot && (
        <VoiceEngineSettings
          key={name}
          bot={bot}
          workspaceConfigurationLocked={WINDOWS[name].isRemote}
          onPatch={(patch) => dispatch({ type: "updateBot", botId: bot.id, patch })}
        />
      )}
    </main>
  );
}
