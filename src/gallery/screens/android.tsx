import { Button } from "@/ui";
import { ComputerServer } from "../computers/computer-server";
import { ScriptedDesktop } from "../computers/scripted-desktop";
import type { ScriptedState } from "../server/scripted-state";

const PHONE = { serial: "emulated-1", model: "Sample phone", state: "device" };
const LOCKED_PHONE = { serial: "emulated-2", model: "Android device", state: "unauthorized" };

const desktop = new ScriptedDesktop();

/** The whole app, with the computer panel open and Android phones connected. */
export { AppWithPanel as Screen } from "../computers/app-with-panel";

export function setUpServer(state: ScriptedState): void {
  new ComputerServer(state);
  state.bots = state.bots.map((bot) => ({ ...bot, computer: "off" }));
  desktop.phones = [LOCKED_PHONE, PHONE];
  desktop.installBridge();
  window.scriptedDesktop = desktop;
}

export function ServerControls() {
  return (
    <>
      <Button onClick={() => (desktop.phones = [LOCKED_PHONE, PHONE])}>Plug in two phones</Button>
      <Button onClick={() => (desktop.phones = [LOCKED_PHONE])}>Unplug one</Button>
      <Button onClick={() => (desktop.phones = [])}>Unplug all</Button>
    </>
  );
}
