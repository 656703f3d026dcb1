import { Check, Circle, RotateCw } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { isWebAddress } from "@/lib/links/in-app-browser";
import { Button, ButtonLink, Chip, ErrorLine, SettingsCard, Spinner } from "@/ui";
import { BUSY_PROPS } from "@/ui/button";
import { isVmReady, readinessText } from "./local-vm-status";
import type { LocalVm } from "./use-local-vm";

/** Shows whether bots can use the Local VM. */
export function LocalVmCard({ vm }: { readonly vm: LocalVm }) {
  const { status, isChecking, runningAction, error } = vm;
  const isPerBot = status?.mode === "per-bot";
  const viewer = status?.viewer_url ?? status?.commands.view;
  const canWatch = status?.ready && !isPerBot && viewer !== undefined && isWebAddress(viewer);
  const host = translate(status?.platform === "darwin" ? "vm.host.mac" : "vm.host.computer");
  return (
    <SettingsCard
      title={translate("vm.main.title")}
      subtitle={translate(isPerBot ? "vm.main.perBotSubtitle" : "vm.main.sharedSubtitle", { host })}
    >
      <div className="flex flex-wrap items-center gap-2">
        <VmStatusChip vm={vm} />
        <Button
          icon={<RotateCw />}
          disabled={runningAction !== undefined}
          onClick={vm.recheck}
          {...(isChecking && BUSY_PROPS)}
        >
          {translate("vm.main.recheck")}
        </Button>
        {canWatch && <ButtonLink href={viewer}>{translate("vm.main.watch")}</ButtonLink>}
      </div>
      <ErrorLine text={error} />
    </SettingsCard>
  );
}

function VmStatusChip({ vm: { status, isChecking } }: { readonly vm: LocalVm }) {
  const isReady = status !== undefined && isVmReady(status);
  const text = status ? readinessText(status) : translate("vm.main.statusUnavailable");
  const icon = isReady ? <Check className="text-success" /> : <Circle className="size-2! fill-current text-warning" />;
  return (
    <Chip
      outlined
      className={isReady ? "border-transparent bg-success-tint text-ink" : ""}
      icon={isChecking ? <Spinner className="size-3.5" /> : icon}
    >
      {isChecking ? translate("common.checking") : text}
    </Chip>
  );
}
