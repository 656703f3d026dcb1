import { ComputersSettingsPage } from "@/computers";
import { Button } from "@/ui";
import { HostedComputersServer } from "../administration/hosted-computers-server";
import { LocalVmServer } from "../administration/local-vm-server";
import type { ScriptedState } from "../server/scripted-state";

let vm: LocalVmServer;
let hosted: HostedComputersServer;

export function setUpServer(state: ScriptedState): void {
  state.config = { ...state.config, localVm: { mode: "shared", maxInstances: 4 } };
  vm = new LocalVmServer(state);
  hosted = new HostedComputersServer(state);
}

/** The computers section at the width of the settings dialog. The app's own dialog omits this section. */
export function Screen() {
  return (
    <main className="mx-auto w-full max-w-160 space-y-4 p-4 md:p-6">
      <ComputersSettingsPage />
    </main>
  );
}

export function ServerControls() {
  return (
    <>
      <Button onClick={() => vm.installRuntime("podman")}>Install Podman</Button>
      <Button onClick={() => vm.installRuntime("container")}>Install Apple's runtime</Button>
      <Button onClick={() => vm.startEngine()}>Start the engine</Button>
      <Button onClick={() => vm.outdateVm()}>Outdate the VM</Button>
      <Button onClick={() => hosted.toggleConnection()}>Connect or disconnect Box</Button>
    </>
  );
}
