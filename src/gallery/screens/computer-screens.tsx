import { useState } from "react";
import { Button, SelectField } from "@/ui";
import { ComputerServer } from "../computers/computer-server";
import { HOSTS, type HostName, ScriptedDesktop } from "../computers/scripted-desktop";
import type { ScriptedState } from "../server/scripted-state";

const desktop = new ScriptedDesktop();
let server: ComputerServer | undefined;

/** The app with the computer panel of a bot that works in a Local VM. */
export { AppWithPanel as Screen } from "../computers/app-with-panel";

export function setUpServer(state: ScriptedState): void {
  server = new ComputerServer(state);
  state.bots = state.bots.map((bot) => ({ ...bot, computer: "vm" }));
  desktop.installBridge();
  window.scriptedDesktop = desktop;
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  const [host, setHost] = useState<HostName>("xorg");
  const [neverStarts, setNeverStarts] = useState(false);
  const botId = state.bots[0]?.id ?? "";
  return (
    <>
      <SelectField
        label="System"
        value={host}
        onChange={({ target }) => {
          const chosen = Object.keys(HOSTS).find((name): name is HostName => name === target.value) ?? "xorg";
          setHost(chosen);
          desktop.setHost(chosen);
        }}
      >
        {Object.keys(HOSTS).map((name) => (
          <option key={name}>{name}</option>
        ))}
      </SelectField>
      <Button onClick={() => server?.toggleBusy(0)}>Work or rest</Button>
      <Button onClick={() => server?.requestHelp(botId, "Please sign in to the bank")}>Ask for help</Button>
      <Button
        aria-pressed={neverStarts}
        onClick={() => {
          if (server) server.neverStarts = !neverStarts;
          setNeverStarts(!neverStarts);
        }}
      >
        VMs never start
      </Button>
      <Button onClick={() => server?.changeBot(0, { computer: "vm" })}>Back to the VM</Button>
    </>
  );
}
