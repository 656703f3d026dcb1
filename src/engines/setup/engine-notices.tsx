import { TriangleAlert } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { translate } from "@/lib/language/translate";
import type { EngineInstance, EngineSnapshot } from "@/lib/records/engine-instance";
import { classNames } from "@/ui/class-names";
import { InstallCommandCard } from "./install-command-card";
import { ServerInstallButton } from "./server-install-button";

export interface EngineUpdateNoticeProps {
  readonly update: NonNullable<EngineSnapshot["update"]>;
  /**
   * The engine to update. If the server can install the update, the notice offers that instead of a terminal command.
   */
  readonly instance?: EngineInstance;
  readonly className?: string;
}

/** Announces a newer version of an engine and offers to install it. */
export function EngineUpdateNotice({ update, instance, className }: EngineUpdateNoticeProps) {
  const { title, message, command } = update;
  function renderAction(): ReactNode {
    if (instance?.install?.server) return <ServerInstallButton instance={instance} mode="update" command={command} />;
    return (
      command && <InstallCommandCard compact command={command} actionLabel={translate("engineSetup.openUpdate")} />
    );
  }
  return (
    <NoticeBox data-engine-update-notice="" className={className} title={title} message={message}>
      {renderAction()}
    </NoticeBox>
  );
}

export interface EngineWarningNoticeProps {
  readonly warning: NonNullable<EngineSnapshot["warning"]>;
  readonly className?: string;
}

export function EngineWarningNotice({ warning, className }: EngineWarningNoticeProps) {
  return <NoticeBox data-engine-warning-notice="" className={className} {...warning} />;
}

interface NoticeBoxProps extends ComponentProps<"div"> {
  readonly title: string;
  readonly message: string;
}

function NoticeBox({ title, message, className, children, ...boxProps }: NoticeBoxProps) {
  return (
    <div {...boxProps} className={classNames("flex gap-2.5 rounded-lg bg-warning-tint p-3", className)}>
      <TriangleAlert className="mt-0.5 text-warning" />
      {/* On the tinted background, raised buttons use the card colour. */}
      <div className="grid min-w-0 flex-1 grid-cols-1 gap-2 [--color-raised:var(--color-card)]">
        <div className="wrap-anywhere">
          <p className="font-medium">{title}</p>
          <p className="text-sm">{message}</p>
        </div>
        {children}
      </div>
    </div>
  );
}
