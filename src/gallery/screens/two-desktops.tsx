import { Button } from "@/ui";
import { ComputerServer } from "../computers/computer-server";
import { ScriptedDesktop } from "../computers/scripted-desktop";
import type { ScriptedState } from "../server/scripted-state";

const desktop = new ScriptedDesktop();
let server: ComputerServer | undefined;

/** The whole app, with the computer panel of a bot whose Local VM is running. Two other bots have running VMs too. */
export { AppWithPanel as Screen } from "../computers/app-with-panel";

export function setUpServer(state: ScriptedState): void {
  server = new ComputerServer(state);
  state.bots = state.bots.map((bot, index) => ({ ...bot, computer: index < 3 ? "vm" : "cloud" }));
  for (const { id } of state.bots.slice(0, 3)) server.startVm(id);
  desktop.installBridge();
  window.scriptedDesktop = desktop;
}

export function ServerControls({ state }: { readonly state: ScriptedState }) {
  const [, second] = state.bots;
  return (
    <>
      <Button onClick={() => second && server?.holdElsewhere(second.id)}>Control Scout elsewhere</Button>
      <Button onClick={() => server?.changeBot(0, { computer: "cloud" })}>Move Ledger to the cloud</Button>
      <Button onClick={() => server?.changeBot(0, { computer: "vm" })}>Move Ledger back</Button>
    </>
  );
}
