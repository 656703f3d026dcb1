import { Check, ChevronDown, RefreshCw } from "lucide-react";
import { useEffect, useEffectEvent, useId, useState } from "react";
import { isCustomAccess, isEngineReady } from "@/lib/engines/engine-status";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import type { EngineInstance } from "@/lib/records/engine-instance";
import type { MascotState } from "@/mascot/states";
import { useAppStore, useDispatch } from "@/store";
import { Button, EngineInstanceIcon, ErrorLine, Skeleton } from "@/ui";
import { classNames } from "@/ui/class-names";
import { OnboardingPrimaryButton, staggerStyle } from "@/ui/onboarding-controls";
import { engineShortVersion } from "./library/engine-labels";
import { EngineReadyBadge } from "./library/engine-ready-badge";
import { EngineSetupPanel } from "./setup/engine-setup-panel";

const TIMEOUT_MS = 10_000;

export interface OnboardingEnginesStepProps {
  readonly onNext: () => void;
  readonly setMascot: (state: MascotState) => void;
  readonly bump: (motion: "success") => void;
}

/** The step of the welcome flow that lists the server's engines and sets them up. */
export function OnboardingEnginesStep({ onNext, setMascot, bump }: OnboardingEnginesStepProps) {
  const { isLoaded, isFailed, isChecking, loadEngines } = useEngineCheck();
  const instances = useAppStore((state) => state.instances);
  const hasList = isLoaded || instances.length > 0;
  const installable = instances.filter(({ install }) => install);
  const ready = installable.filter(isEngineReady);
  const enginesToSetUp = installable.filter((instance) => !isEngineReady(instance));
  const isAllReady = ready.length > 0 && enginesToSetUp.length === 0;

  const updateMascot = useEffectEvent(() => {
    if (!hasList) return setMascot("searching");
    setMascot(isAllReady ? "proud" : "curious");
    if (isAllReady) bump("success");
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the mascot reacts to these
  useEffect(() => updateMascot(), [hasList, isAllReady, enginesToSetUp.length]);

  function statusText(): string {
    if (!hasList) return translate(isFailed ? "onboarding.engines.error" : "common.checking");
    if (isAllReady) return translate("onboarding.engines.allReady");
    const readyCount = translate("onboarding.engines.readyCount", { count: ready.length });
    return `${readyCount} · ${translate("onboarding.engines.setupCount", { count: enginesToSetUp.length })}`;
  }
  return (
    <>
      <p className="text-ink-secondary text-lg">{translate("onboarding.engines.intro")}</p>
      <div className="mt-4 flex items-center justify-between gap-3">
        <p role="status" className={classNames("flex items-center gap-1.5", isAllReady && "text-success")}>
          {isAllReady && <Check />}
          {statusText()}
        </p>
        <Button icon={<RefreshCw className="size-3.5" />} busy={isChecking} onClick={loadEngines}>
          {translate(isChecking ? "common.checking" : "common.checkAgain")}
        </Button>
      </div>
      {isFailed && hasList && <ErrorLine text={translate("onboarding.engines.error")} />}
      <EngineRows ready={ready} enginesToSetUp={enginesToSetUp} isLoading={!hasList && !isFailed} />
      <OnboardingPrimaryButton onClick={onNext}>{translate("onboarding.continue")}</OnboardingPrimaryButton>
    </>
  );
}

/** Loads the engines into the store, once at first and then on request. A late response after unmounting is ignored. */
function useEngineCheck() {
  const dispatch = useDispatch();
  const { isRunning, error, run } = useAction(translate("onboarding.engines.error"));
  const [isLoaded, setLoaded] = useState(false);
  const [leaving] = useState(() => new AbortController());

  const loadEngines = () =>
    void run(async () => {
      const options = { timeoutMs: TIMEOUT_MS, signal: leaving.signal };
      const request = fetchLocalApi<{ instances?: readonly EngineInstance[] }>("/api/instances", options);
      const response = await request.catch((failure) => {
        if (!leaving.signal.aborted) throw failure;
      });
      if (!response || leaving.signal.aborted) return;
      dispatch({ type: "instances", instances: response.instances ?? [] });
      setLoaded(true);
    });
  const checkFirst = useEffectEvent(loadEngines);
  useEffect(() => {
    checkFirst();
    return () => leaving.abort();
  }, [leaving]);
  return { isLoaded, isFailed: error !== "", isChecking: isRunning, loadEngines };
}

interface EngineRowsProps {
  readonly ready: readonly EngineInstance[];
  readonly enginesToSetUp: readonly EngineInstance[];
  readonly isLoading: boolean;
}

function EngineRows({ ready, enginesToSetUp, isLoading }: EngineRowsProps) {
  const [openId, setOpenId] = useState<string>();
  return (
    <div className="stagger my-4 grid grid-cols-1 gap-2 empty:hidden md:max-h-[40dvh] md:overflow-y-auto">
      {isLoading && [0, 1, 2].map((index) => <EngineSkeletonRow key={index} index={index} />)}
      {ready.map((instance, index) => (
        <div
          key={instance.instanceId}
          className="flex min-h-11 animate-rise items-center gap-3 rounded-lg border px-3"
          style={staggerStyle(index)}
        >
          <EngineFacts instance={instance} ready />
        </div>
      ))}
      {enginesToSetUp.map((instance, index) => {
        const isOpen = instance.instanceId === openId;
        return (
          <SetupRow
            key={instance.instanceId}
            instance={instance}
            index={ready.length + index}
            isOpen={isOpen}
            onToggle={() => setOpenId(isOpen ? undefined : instance.instanceId)}
          />
        );
      })}
    </div>
  );
}

interface SetupRowProps {
  readonly instance: EngineInstance;
  readonly index: number;
  readonly isOpen: boolean;
  readonly onToggle: () => void;
}

function SetupRow({ instance, index, isOpen, onToggle }: SetupRowProps) {
  const panelId = useId();
  return (
    <div className="animate-rise rounded-lg border" style={staggerStyle(index)}>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-controls={isOpen ? panelId : undefined}
        className="flex min-h-11 w-full items-center gap-3 rounded-lg px-3 text-start -outline-offset-2 transition-colors hover:bg-raised"
        onClick={onToggle}
      >
        <EngineFacts instance={instance} ready={false} />
        <ChevronDown className={classNames("text-ink-tertiary transition-transform", isOpen && "rotate-180")} />
      </button>
      {isOpen && (
        <div ref={scrollIntoView} id={panelId} className="border-t p-3">
          <EngineSetupPanel unframed instance={instance} intent={isCustomAccess(instance) ? "inject" : "cloud"} />
        </div>
      )}
    </div>
  );
}

function scrollIntoView(panel: HTMLElement | null): void {
  panel?.scrollIntoView({ block: "nearest" });
}

function EngineFacts({ instance, ready }: { readonly instance: EngineInstance; readonly ready: boolean }) {
  const version = engineShortVersion(instance.snapshot);
  return (
    <>
      <EngineInstanceIcon instance={instance} size={18} />
      <span className="min-w-0 truncate font-medium">{instance.displayName}</span>
      {version && <span className="fact min-w-0 truncate text-ink-secondary">{version}</span>}
      <span className="ml-auto flex flex-none">
        <EngineReadyBadge ready={ready} />
      </span>
    </>
  );
}

/** A placeholder for a row that is loading. `index` staggers its entrance. */
function EngineSkeletonRow({ index }: { readonly index: number }) {
  return (
    <div
      aria-hidden
      className="flex min-h-11 animate-rise items-center gap-3 rounded-lg border px-3"
      style={staggerStyle(index)}
    >
      <Skeleton className="size-4.5" />
      <Skeleton className="h-3 w-28" />
      <Skeleton className="ml-auto h-4 w-16 rounded-full" />
    </div>
  );
}
