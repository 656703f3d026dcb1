import type { UpdaterState } from "@shared/bridge";
import { CircleAlert, CircleArrowDown, X } from "lucide-react";
import { useState } from "react";
import { currentBrand } from "@/lib/brand/brand";
import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { installsInTerminal } from "@/lib/updates/use-updater-state";
import { Button, IconButton, ProgressBar } from "@/ui";
import { bannerTexts, installingButtonText, isUpdating, nextOperation, updateButtonText } from "./update-texts";

interface UpdateCardProps {
  readonly state: UpdaterState;
  readonly onDismiss: () => void;
}

export function UpdateCard({ state, onDismiss }: UpdateCardProps) {
  const [title, detail] = bannerTexts(state, currentBrand().name);
  const isBusy = isUpdating(state);
  return (
    <section
      aria-label={translate("settings.updates.title")}
      className="fixed bottom-4 left-4 z-40 flex w-75 gap-2.5 rounded-lg bg-card p-3 shadow-md transition-[opacity,translate] duration-fold starting:translate-y-2 starting:opacity-0"
    >
      {state.status === "error" ? (
        <CircleAlert className="mt-0.5 flex-none text-danger" />
      ) : (
        <CircleArrowDown className="mt-0.5 flex-none text-accent-text" />
      )}
      <div className="min-w-0 flex-1">
        <div className="flex items-start gap-2">
          <p role="status" className="min-w-0 flex-1 font-medium">
            {title}
          </p>
          {!isBusy && (
            <IconButton className="-m-1" icon={<X />} label={translate("computer.dismiss")} onClick={onDismiss} />
          )}
        </div>
        <p title={detail} className="wrap-anywhere line-clamp-3 text-ink-secondary text-sm">
          {detail}
        </p>
        {state.status === "handed-off" && state.command && (
          <pre className="mt-2 overflow-x-auto rounded-sm bg-inset p-2 font-mono text-sm">{state.command}</pre>
        )}
        <div className="mt-2.5 flex gap-2">
          {state.status === "downloading" && <ProgressBar className="flex-1" label={title} percent={state.percent} />}
          {isBusy && state.status !== "downloading" && <Button busy>{updateButtonText(state)}</Button>}
          {!isBusy && <UpdateActions key={state.status} state={state} onDismiss={onDismiss} />}
        </div>
      </div>
    </section>
  );
}

/**
 * The buttons of an update card. Use the status as the React key: a pressed button stays pending until the status
 * changes.
 */
function UpdateActions({ state, onDismiss }: UpdateCardProps) {
  const [isPending, setPending] = useState(false);
  const isFinal = state.status === "handed-off" || state.retryable === false;
  const operation = nextOperation(state);
  const [label, pendingLabel] = {
    download: [translate("settings.updates.download"), "Starting…"],
    install: [
      installsInTerminal(state) ? translate("settings.updates.install") : "Restart to update",
      installingButtonText(state),
    ],
    check: [translate("connectors.card.tryAgain"), translate("settings.updates.checking")],
  }[operation];
  function startOperation() {
    setPending(true);
    desktopBridge()
      ?.updater?.[operation]()
      .catch(() => setPending(false));
  }
  return (
    <>
      {!isFinal && (
        <Button variant="accent" busy={isPending} onClick={startOperation}>
          {isPending ? pendingLabel : label}
        </Button>
      )}
      <Button variant="plain" disabled={isPending} onClick={onDismiss}>
        {translate(isFinal ? "computer.dismiss" : "phone.update.later")}
      </Button>
    </>
  );
}
