import { Download, ExternalLink, LogIn } from "lucide-react";
import type { ReactNode } from "react";
import { engineNeedsSignIn, engineSetupCommand } from "@/lib/engines/engine-status";
import { type MessageKey, translate } from "@/lib/language/translate";
import { isWebAddress } from "@/lib/links/in-app-browser";
import type { EngineInstall, EngineInstance } from "@/lib/records/engine-instance";
import { Plate } from "@/ui";
import { classNames } from "@/ui/class-names";
import { DeviceCodeSignIn } from "../sign-in/device-code-sign-in";
import { ManagedInstall, ManagedSignIn } from "../sign-in/managed-install-sign-in";
import { PasteCodeSignIn } from "../sign-in/paste-code-sign-in";
import { InstallCommandCard } from "./install-command-card";
import { ServerInstallButton } from "./server-install-button";

/** "cloud" runs the engine with the user's account, "inject" with models that the user hosts, without a sign-in. */
type SetupIntent = "cloud" | "inject";

export interface EngineSetupPanelProps {
  readonly instance: EngineInstance;
  readonly intent?: SetupIntent;
  /** Leaves out the frame, for use inside a card. */
  readonly unframed?: boolean;
  readonly className?: string;
}

/**
 * The steps that make an engine usable: an installation or a sign-in. Show the panel only while the engine is not
 * ready.
 */
export function EngineSetupPanel({ instance, intent = "cloud", unframed = false, className }: EngineSetupPanelProps) {
  const { displayName: name, install, snapshot } = instance;
  const look = classNames("grid grid-cols-1 gap-3", !unframed && "rounded-lg border p-4", className);
  if (!install) {
    return (
      <div className={look}>
        <div>
          <p className="font-medium">{translate("engineSetup.notReady", { name })}</p>
          <p className="wrap-anywhere text-ink-secondary text-sm">
            {snapshot.reason ?? translate("engineSetup.noReason")}
          </p>
        </div>
      </div>
    );
  }
  const isSignIn = intent === "cloud" && engineNeedsSignIn(instance);
  const way = isSignIn ? signInSetup(instance, install) : installSetup(instance, install, intent);
  return (
    <div className={look}>
      <div className="flex items-start gap-3">
        <Plate size="large">{isSignIn ? <LogIn /> : <Download />}</Plate>
        <div className="min-w-0 flex-1">
          <p className="wrap-anywhere font-medium">
            {translate(isSignIn ? "engineSetup.signInTitle" : "engineSetup.installTitle", { name })}
          </p>
          <p className="text-ink-secondary text-sm">{translate(way.description)}</p>
        </div>
      </div>
      {snapshot.state === "unavailable" && snapshot.reason && (
        <p role="alert" className="wrap-anywhere text-sm">
          {snapshot.reason}
        </p>
      )}
      {way.body}
      {!isSignIn && install.needsNode && !install.server && <NodeNote />}
      {install.docsUrl && isWebAddress(install.docsUrl) && (
        <a
          href={install.docsUrl}
          target="_blank"
          rel="noopener noreferrer"
          className="inline-flex w-fit items-center gap-1 text-accent-text text-sm underline underline-offset-2"
        >
          {translate("engineSetup.viewGuide")}
          <ExternalLink className="size-3.5" />
        </a>
      )}
    </div>
  );
}

interface SetupWay {
  readonly description: Extract<MessageKey, `engineSetup.${string}`>;
  readonly body: ReactNode;
}

function signInSetup(instance: EngineInstance, { managed, signInCommand }: EngineInstall): SetupWay {
  const { instanceId, authentication } = instance;
  // The keys discard an open sign-in when the panel changes to another engine.
  if (authentication?.method === "device-code") {
    const body = <DeviceCodeSignIn key={instanceId} instanceId={instanceId} />;
    return { description: "engineSetup.device.description", body };
  }
  if (authentication?.method === "paste-code") {
    const body = <PasteCodeSignIn key={instanceId} instanceId={instanceId} />;
    return { description: "engineSetup.claude.description", body };
  }
  if (managed) {
    return { description: "engineSetup.managedSignIn", body: <ManagedSignIn key={instanceId} instance={instance} /> };
  }
  const body = <CommandOrNote command={signInCommand} actionLabel={translate("engineSetup.openSignIn")} />;
  return { description: "engineSetup.terminalSignIn", body };
}

function installSetup(instance: EngineInstance, install: EngineInstall, intent: SetupIntent): SetupWay {
  const command = engineSetupCommand(install);
  function description(): SetupWay["description"] {
    if (intent === "inject") return "engineSetup.injectDesc";
    if (install.server) return "engineSetup.serverInstallDesc";
    if (install.managed) return "engineSetup.managedDesc";
    return install.signInCommand ? "engineSetup.installDescSignIn" : "engineSetup.installDesc";
  }
  function renderBody(): ReactNode {
    const { instanceId } = instance;
    if (install.server)
      return <ServerInstallButton key={instanceId} instance={instance} mode="install" command={command} />;
    if (install.managed) return <ManagedInstall key={instanceId} instanceId={instanceId} managed={install.managed} />;
    return <CommandOrNote command={command} actionLabel={translate("engineSetup.openInstall")} />;
  }
  return { description: description(), body: renderBody() };
}

interface CommandOrNoteProps {
  readonly command: string | null | undefined;
  readonly actionLabel: string;
}

function CommandOrNote({ command, actionLabel }: CommandOrNoteProps) {
  if (command) return <InstallCommandCard command={command} actionLabel={actionLabel} />;
  return <p className="text-ink-secondary text-sm">{translate("engineSetup.noInstaller")}</p>;
}

function NodeNote() {
  const [before = "", after = ""] = translate("engineSetup.needsNode", { npm: "\n" }).split("\n");
  return (
    <p className="text-ink-secondary text-sm">
      {before}
      <code className="fact">npm</code>
      {after}
    </p>
  );
}
