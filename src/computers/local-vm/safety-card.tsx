import { translate } from "@/lib/language/translate";
import { SettingsCard } from "@/ui";
import { deleteVmLabel, mayHaveSharedVm } from "./local-vm-status";
import type { LocalVm } from "./use-local-vm";
import { VmActionButton } from "./vm-action-button";

const DEFAULT_GUEST_PATH = "/home/cua/workspace";
const DEFAULT_DRIVER_VERSION = "0.20.0";

/** States the limits of the desktops, and stops or deletes the shared one. */
export function SafetyCard({ vm }: { readonly vm: LocalVm }) {
  const { status } = vm;
  const isPerBot = status?.mode === "per-bot";
  const storage = translate("vm.safety.workspace", {
    path: status?.workspace_path ?? translate("vm.safety.notCreated"),
    driver: status?.driver_version ?? DEFAULT_DRIVER_VERSION,
    image: status?.image_ref ?? translate("vm.safety.notPrepared"),
  });
  const baseImage = status?.base_image_ref && translate("vm.safety.baseImage", { image: status.base_image_ref });

  return (
    <SettingsCard
      title={translate("vm.safety.title")}
      subtitle={translate(isPerBot ? "vm.safety.perBot" : "vm.safety.shared", {
        path: status?.workspace_guest_path ?? DEFAULT_GUEST_PATH,
      })}
    >
      {mayHaveSharedVm(status) && (
        <div className="mb-3 flex flex-wrap gap-2">
          {status?.container === "running" && (
            <VmActionButton vm={vm} action="stop">
              {translate("vm.safety.stop")}
            </VmActionButton>
          )}
          <VmActionButton vm={vm} action="remove">
            {deleteVmLabel(status)}
          </VmActionButton>
        </div>
      )}
      <p className="wrap-anywhere text-ink-secondary text-xs">{[storage, baseImage].filter(Boolean).join(" · ")}</p>
    </SettingsCard>
  );
}
