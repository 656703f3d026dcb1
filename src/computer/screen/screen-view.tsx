import { Columns2, Hand, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useDispatch } from "@/store";
import { Banner, Button, StatusTag } from "@/ui";
import { canCreateVm, viewerLinkOf } from "../check/computer-status";
import { panelErrorText } from "../check/panel-error";
import type { ComputerCheck } from "../check/use-computer-check";
import type { ThreadComputer } from "../check/use-thread-computer";
import { useViewerOpen } from "../control/use-viewer-open";
import { LinuxLocalControlCard } from "../local-control/linux-local-control-card";
import { MacPermissionsPrompt } from "../local-control/mac-permissions-prompt";
import { ScreenShareCard } from "../local-control/screen-share-card";
import { ScreenArea } from "./screen-area";
import { useScreenActions } from "./use-screen-actions";

export interface ScreenViewProps {
  readonly thread: ThreadComputer;
  readonly check: ComputerCheck;
  /** While false, the view keeps its state and running actions, but renders nothing. */
  readonly visible: boolean;
  /** Opens the workspace with two live desktops. Missing if the app's frame does not support it. */
  readonly onOpenWorkspace?: (botId: string) => void;
  /** Rendered below the screen, in the same column. */
  readonly children: ReactNode;
}

/** The Computer tab of a bot that works in a Local VM, on this computer, or nowhere. */
export function ScreenView({ thread, check, visible, onOpenWorkspace, children }: ScreenViewProps) {
  const { bot, place } = thread;
  const { id, name } = bot;
  const { phase, vm } = check;
  const dispatch = useDispatch();
  const isViewerOpen = useViewerOpen(id);
  const actions = useScreenActions(bot, check);
  const { control, action, isSwitching } = actions;
  const isJoining = action === "join";
  const isChangingVm = action !== undefined && !isJoining;
  const isBlocked = isSwitching || isJoining;
  const isVm = phase === "vm";
  const isExplicitVm = bot.computer === "vm" && place === "vm";
  const isOwnVm = vm?.mode === "per-bot";
  const hasLink = vm !== undefined && viewerLinkOf(vm) !== undefined;
  if (!visible) return null;

  const isMissing = vm?.container === "missing";
  const vmSetup =
    isExplicitVm && vm && canCreateVm(vm) ? (
      <Button
        variant="accent"
        busy={action === "vm-create" || action === "vm-recreate"}
        disabled={action !== undefined}
        onClick={() => void actions.changeVm(isMissing ? "vm-create" : "vm-recreate")}
      >
        {translate(isMissing ? "computer.createVm" : "computer.replaceVm", { name })}
      </Button>
    ) : (
      <Button onClick={() => dispatch({ type: "toggleAppSettings", open: true, section: "computer" })}>
        {translate("computer.openVmSetup")}
      </Button>
    );
  const badge = phase === "local" ? "computer.badge.local" : isVm ? "vm.dest.vm" : undefined;

  return (
    <div className="min-h-0 flex-1 overflow-y-auto">
      <div className="mx-auto flex max-w-176 flex-col items-stretch gap-3 p-4">
        <div className="flex items-center justify-between gap-2">
          <h2 className="truncate font-semibold">{translate("computer.screenOf", { name })}</h2>
          {badge && <StatusTag>{translate(badge)}</StatusTag>}
        </div>
        <ScreenArea
          key={`${check.identity} ${phase}`}
          thread={thread}
          check={check}
          isWatched={!isViewerOpen && !isChangingVm}
          isOpening={isJoining}
          disabled={isBlocked}
          onOpen={isVm && hasLink ? actions.openDesktop : undefined}
          onError={check.showFailure}
          vmSetup={vmSetup}
        />
        {check.error && <Banner>{panelErrorText(check.error)}</Banner>}
        {isVm && control.helpReason !== null && !control.held && (
          <Banner tone="warning">
            <strong>{name}</strong> {translate("computer.askedHands")} {control.helpReason}
            <div className="mt-2 flex flex-wrap gap-1.5">
              <Button busy={isJoining} disabled={isBlocked} onClick={actions.openDesktop}>
                {translate("computer.takeControl")}
              </Button>
              <Button disabled={isSwitching} onClick={() => void actions.switchControl("dismiss-help")}>
                {translate("computer.dismiss")}
              </Button>
            </div>
          </Banner>
        )}
        {isVm && control.held && (
          <Banner tone="accent">
            {translate("computer.youHaveWheel")} {translate("computer.useOpenZoravarVm")}
            <div className="mt-2 flex flex-wrap gap-1.5">
              <Button disabled={isSwitching} onClick={actions.handBack}>
                {translate("computer.handBack")}
              </Button>
            </div>
          </Banner>
        )}
        {isVm && (
          <div className="flex flex-wrap gap-2">
            {control.held && hasLink && (
              <Button
                variant="accent"
                title={translate("computer.openVmZoravarTitle")}
                busy={isJoining}
                onClick={actions.openDesktop}
              >
                {translate("computer.openLiveZoravar")}
              </Button>
            )}
            {!control.held && control.helpReason === null && (
              <Button
                variant="accent"
                icon={<Hand />}
                title={translate("computer.takeControlVmTitle")}
                disabled={isBlocked || !hasLink}
                onClick={actions.openDesktop}
              >
                {translate("computer.takeControl")}
              </Button>
            )}
            {isOwnVm && onOpenWorkspace && desktopBridge()?.zoravarWorkspace && (
              <Button
                icon={<Columns2 />}
                title={translate("computer.twoZoravarsTitle")}
                disabled={action !== undefined}
                onClick={() => onOpenWorkspace(id)}
              >
                {translate("computer.twoZoravars")}
              </Button>
            )}
            {isOwnVm && isExplicitVm && (
              <Button
                variant="plain"
                className="text-danger!"
                icon={<Trash2 />}
                title={translate(bot.busy ? "computer.deleteVmBlocked" : "computer.deleteVmTitle", { name })}
                busy={action === "vm-delete"}
                disabled={action !== undefined || bot.busy}
                onClick={() => void actions.changeVm("vm-delete")}
              >
                {translate("computer.deleteVm")}
              </Button>
            )}
          </div>
        )}
        <ScreenShareCard />
        <LinuxLocalControlCard />
        <MacPermissionsPrompt />
        {children}
      </div>
      {actions.question}
    </div>
  );
}
