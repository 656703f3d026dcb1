import { CircleCheck, MousePointerClick, TriangleAlert } from "lucide-react";
import { desktopBridge } from "@/lib/bridge/bridge";
import type { ZoravarCapabilities } from "@/lib/capabilities/capabilities";
import { useCapabilities } from "@/lib/capabilities/use-capabilities";
import { translate } from "@/lib/language/translate";
import { documentationUrl, openExternalLink } from "@/lib/links/open-link";
import { useNamedAction } from "@/lib/local-api/use-named-action";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Banner, Button, ErrorLine, SettingsCard, Spinner, StatusTag } from "@/ui";

type ControlChange = "enable" | "disable" | "retry";

/** The Linux card that shows whether bots can control this computer, with the switch that allows it. */
export function LinuxLocalControlCard() {
  const { host, localComputer } = useCapabilities().capabilities;
  return host.platform === "linux" && <LocalControl host={host} localComputer={localComputer} />;
}

function LocalControl({ host, localComputer }: Pick<ZoravarCapabilities, "host" | "localComputer">) {
  const { available, enabled, status } = localComputer;
  const isBlocked = localComputer.reasonCode === "linux-wayland-seat-safety-blocked";
  const isWayland = host.session === "wayland";
  const action = useNamedAction<ControlChange>({ key: "local control", title: translate("computer.linux.title") });
  const isWorking = action.running !== undefined || status === "checking" || status === "starting";
  const buttonProps = (name: ControlChange) => ({
    busy: action.running === name,
    onClick: () => {
      const localControl = desktopBridge()?.localControl;
      if (!localControl) return;
      void action.run(name, async () => {
        if (name !== "enable") await interruptLocalTurns();
        await localControl[name]();
      });
    },
  });
  return (
    <SettingsCard
      title={
        <span className="flex items-center gap-1.5">
          <MousePointerClick className={available ? "text-success" : "text-ink-tertiary"} />
          {translate("computer.linux.title")}
        </span>
      }
      subtitle={translate("computer.linux.meta", { session: isWayland ? "Wayland" : "Xorg" })}
      action={<ControlBadge localComputer={localComputer} isBlocked={isBlocked} />}
    >
      {isBlocked ? (
        <Banner isPast>
          {translate("computer.linux.waylandBefore")} <strong>{translate("computer.linux.waylandXorg")}</strong>{" "}
          {translate("computer.linux.waylandAfter")}
        </Banner>
      ) : enabled ? (
        <DriverStatus localComputer={localComputer} isWorking={isWorking} />
      ) : (
        <Banner isPast tone="warning">
          {translate("computer.linux.enableBefore")} <strong>{translate("vm.dest.local")}</strong>{" "}
          {translate("computer.linux.enableAfter")}
          {isWayland && ` ${translate("computer.linux.waylandInput")}`}
        </Banner>
      )}
      <ErrorLine text={action.error} />
      <div className="mt-3 flex flex-wrap gap-2">
        {!isBlocked && enabled && !available && (
          <Button {...buttonProps("retry")} disabled={isWorking}>
            {translate("computer.linux.tryAgain")}
          </Button>
        )}
        {!isBlocked && enabled && (
          <Button {...buttonProps("disable")} disabled={action.running !== undefined}>
            {translate("computer.linux.disable")}
          </Button>
        )}
        {!isBlocked && !enabled && (
          <Button {...buttonProps("enable")} disabled={isWorking}>
            {translate("computer.linux.enable")}
          </Button>
        )}
        <Button variant="plain" onClick={() => openExternalLink(documentationUrl(APP_CONFIG.webUrl))}>
          {translate(host.packaged ? "computer.linux.guide" : "computer.linux.driverSetup")}
        </Button>
      </div>
    </SettingsCard>
  );
}

interface LocalComputerProps {
  readonly localComputer: ZoravarCapabilities["localComputer"];
}

function ControlBadge({ localComputer, isBlocked }: LocalComputerProps & { readonly isBlocked: boolean }) {
  if (localComputer.available) return <StatusTag tone="success">{translate("computer.linux.ready")}</StatusTag>;
  if (isBlocked) return <StatusTag tone="danger">{translate("computer.linux.waylandBadge")}</StatusTag>;
  if (localComputer.enabled) return <StatusTag tone="warning">{translate("vm.state.attention")}</StatusTag>;
  return <StatusTag>{translate("vm.dest.off")}</StatusTag>;
}

function DriverStatus({ localComputer, isWorking }: LocalComputerProps & { readonly isWorking: boolean }) {
  const { available, message, driverPath, driverSource, driverVersion } = localComputer;
  const driver = driverSource === "bundled" ? translate("computer.linux.bundledDriver") : driverPath;
  return (
    <div className="flex items-start gap-2 rounded-md bg-inset p-3">
      {available ? (
        <CircleCheck className="mt-0.5 text-success" />
      ) : isWorking ? (
        <Spinner className="mt-0.5" />
      ) : (
        <TriangleAlert className="mt-0.5 text-warning" />
      )}
      <div className="min-w-0">
        <p aria-live="polite">
          {available ? translate("computer.linux.readyMsg") : message || translate("computer.linux.checking")}
        </p>
        {driverPath && (
          <p className="fact wrap-anywhere mt-1 text-ink-secondary" title={driverPath}>
            {driver}
            {driverVersion && ` · ${driverVersion}`}
          </p>
        )}
      </div>
    </div>
  );
}

/** Interrupts the bots' turns on this computer before its driver stops. */
async function interruptLocalTurns(): Promise<void> {
  const response = await fetch("/api/local-computer/interrupt", { method: "POST" });
  if (!response.ok) throw new Error(translate("computer.linux.stopFailed"));
}
