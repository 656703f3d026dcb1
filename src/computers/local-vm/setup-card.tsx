import { Check, TriangleAlert } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { translate } from "@/lib/language/translate";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { ButtonLink, CopyCommandRow, Disclosure, LoadingLine, SettingsCard, useFocusAfterAction } from "@/ui";
import { classNames } from "@/ui/class-names";
import { isUnsupportedPerBot, type LocalVmRuntimeStatus, needsReplacement } from "./local-vm-status";
import type { LocalVm } from "./use-local-vm";
import { VmActionButton } from "./vm-action-button";

/** The setup steps, from installing a container runtime to a desktop that bots can use. */
export function SetupCard({ vm }: { readonly vm: LocalVm }) {
  const { status } = vm;
  const { runtime, daemonUp = false, image = false, commands = {} } = status ?? {};
  const isStopped = runtime !== undefined && !daemonUp;
  const steps = useRef<HTMLOListElement>(null);
  useFocusAfterAction(vm.runningAction !== undefined, steps);
  return (
    <SettingsCard title={translate("vm.setup.title")} subtitle={translate("vm.setup.subtitle")}>
      <ol ref={steps} className="grid grid-cols-1 gap-4">
        <SetupStep number={1} title={translate("vm.setup.step1")} isDone={runtime !== undefined}>
          <p className="text-ink-secondary">{translate("vm.setup.step1Detail")}</p>
          {commands.install ? (
            <CopyCommandRow command={commands.install} />
          ) : (
            <ButtonLink href={APP_CONFIG.containerRuntimeGuideUrl}>{translate("vm.setup.podmanGuide")}</ButtonLink>
          )}
        </SetupStep>
        <SetupStep
          number={2}
          title={isStopped ? translate("vm.setup.step2Open", { runtime }) : translate("vm.setup.step2")}
          isDone={daemonUp}
        >
          {isStopped &&
            (commands.runtimeStart ? (
              <CopyCommandRow command={commands.runtimeStart} />
            ) : (
              <p className="text-ink-secondary">{translate("vm.setup.step2Detail")}</p>
            ))}
        </SetupStep>
        <SetupStep number={3} title={translate("vm.setup.step3")} isDone={image}>
          {daemonUp && (
            <VmActionButton vm={vm} action="pull" variant="accent">
              {translate("vm.setup.prepare")}
            </VmActionButton>
          )}
          {commands.pull && (
            <Disclosure label={translate("vm.setup.showPull")}>
              <CopyCommandRow command={commands.pull} />
            </Disclosure>
          )}
        </SetupStep>
        <SetupStep number={4} title={desktopStepTitle(status)} isDone={status?.mode !== "per-bot" && status?.ready}>
          <DesktopStep vm={vm} />
          {commands.run && (
            <Disclosure label={translate("vm.setup.showCommand")}>
              <CopyCommandRow command={commands.run} />
            </Disclosure>
          )}
        </SetupStep>
      </ol>
    </SettingsCard>
  );
}

interface SetupStepProps {
  readonly number: number;
  readonly title: string;
  readonly isDone?: boolean;
  /** Hidden once the step is done. */
  readonly children?: ReactNode;
}

function SetupStep({ number, title, isDone = false, children }: SetupStepProps) {
  return (
    <li className="flex items-start gap-3">
      <span
        className={classNames(
          "grid size-5 flex-none place-items-center rounded-full font-medium text-xs",
          isDone ? "bg-success-tint text-success" : "bg-raised text-ink-secondary",
        )}
      >
        {isDone ? <Check className="size-3" /> : number}
      </span>
      <div className="min-w-0 flex-1">
        <p className={isDone ? "text-ink-secondary line-through" : "font-medium"}>{title}</p>
        {!isDone && (
          <div className="grid grid-cols-1 justify-items-start gap-2 pt-2 empty:hidden *:max-w-full">{children}</div>
        )}
      </div>
    </li>
  );
}

function desktopStepTitle(status: LocalVmRuntimeStatus | undefined): string {
  if (status?.mode === "per-bot") return translate("vm.setup.step4PerBot");
  return translate(status && needsReplacement(status) ? "vm.setup.step4Recreate" : "vm.setup.step4");
}

/** The next step towards a running desktop. */
function DesktopStep({ vm }: { readonly vm: LocalVm }) {
  const { status } = vm;
  if (!status) return null;

  if (status.mode === "per-bot") {
    const hint = isUnsupportedPerBot(status) ? "vm.setup.applePort" : "vm.setup.perBotHint";
    return <p className="text-ink-secondary">{translate(hint)}</p>;
  }
  if (needsReplacement(status)) {
    return (
      <>
        {status.problem && (
          <p className="flex gap-1.5">
            <TriangleAlert className="mt-0.5 flex-none text-warning" />
            {status.problem}
          </p>
        )}
        {status.image ? (
          <VmActionButton vm={vm} action="recreate">
            {translate("vm.setup.recreate")}
          </VmActionButton>
        ) : (
          <p className="text-ink-secondary">{translate("vm.setup.prepareFirst")}</p>
        )}
      </>
    );
  }
  if (status.container === "stopped") {
    return (
      <VmActionButton vm={vm} action="start" variant="accent">
        {translate("vm.setup.start")}
      </VmActionButton>
    );
  }
  if (status.container === "running") {
    return <LoadingLine>{translate("vm.setup.waiting")}</LoadingLine>;
  }
  if (!status.image) return null;
  return (
    <VmActionButton vm={vm} action="run" variant="accent">
      {translate("vm.setup.create")}
    </VmActionButton>
  );
}
