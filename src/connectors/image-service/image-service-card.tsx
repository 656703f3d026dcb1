import { ImageIcon, TriangleAlert } from "lucide-react";
import { useEffect, useEffectEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { fetchLocalApi } from "@/lib/local-api/local-api";
import { useAction } from "@/lib/local-api/use-action";
import { useApiResource } from "@/lib/local-api/use-api-resource";
import { Button, ErrorLine, LoadError } from "@/ui";
import { classNames } from "@/ui/class-names";
import { AccountDetails } from "./account-details";
import { type ImageServiceInstallation, imageServiceAccountSummary, matchesQuarnelSearch } from "./image-service";
import { KeyForm } from "./key-form";

export interface ImageServiceCardProps {
  readonly botId: string;
  readonly botName: string;
  /** The search text. The card is hidden if the service does not match it. */
  readonly search?: string;
  readonly connectedOnly?: boolean;
  readonly onShownChange?: (isShown: boolean) => void;
  /** Shows the key form at once. For narrow places that offer only this service. */
  readonly compact?: boolean;
}

interface Status {
  readonly available?: boolean;
  readonly installation?: ImageServiceInstallation | null;
}

/** Connects the image-generation service to a bot, on the user's own account there. */
export function ImageServiceCard(props: ImageServiceCardProps) {
  return props.botId ? <BotImageService key={props.botId} {...props} /> : null;
}

function BotImageService(props: ImageServiceCardProps) {
  const { botId, botName, search = "", connectedOnly = false, onShownChange, compact = false } = props;
  const path = `/api/quarnel?botId=${encodeURIComponent(botId)}`;
  const { loaded, reload, replace } = useApiResource<Status>(path);
  const { available, installation } = loaded.value ?? {};
  const [isOpen, setOpen] = useState(false);
  const [isReplacingKey, setReplacingKey] = useState(false);
  const { isRunning, error, run, clearError } = useAction({ key: `image service ${botId}`, title: "Quarnel" });

  const isShown = available === true && matchesQuarnelSearch(search) && !(connectedOnly && !installation);
  const reportShown = useEffectEvent((shown: boolean) => onShownChange?.(shown));
  useEffect(() => {
    reportShown(isShown);
    return () => reportShown(false);
  }, [isShown]);
  if (loaded.status === "failed" && !loaded.value) {
    return <LoadError reason={`Quarnel: ${loaded.reason}`} onRetry={reload} />;
  }
  if (!isShown) return null;

  const isBodyShown = isOpen || (compact && !installation);
  const connect = (apiKey: string) =>
    run(async () => {
      if (!apiKey) throw new Error(translate("connectors.quarnel.keyRequired"));
      const request = { method: "POST", json: { botId, apiKey } };
      const response = await fetchLocalApi<Status>("/api/quarnel/connect", request);
      replace({ available, installation: response.installation ?? null });
      setReplacingKey(false);
    });
  const disconnect = () =>
    run(async () => {
      await fetchLocalApi(path, { method: "DELETE" });
      replace({ available, installation: null });
      setOpen(false);
    });
  function toggleOpen() {
    clearError();
    setReplacingKey(false);
    setOpen(!isOpen);
  }
  function setReplacing(isReplacing: boolean) {
    clearError();
    setReplacingKey(isReplacing);
  }
  return (
    <section>
      <h3 className="font-medium text-ink-secondary">{translate("connectors.section.orvane")}</h3>
      <p className="text-ink-secondary text-sm">{translate("connectors.section.orvaneHint")}</p>
      <div className={classNames("mt-3", !compact && !isBodyShown && "md:w-[calc(50%-1rem)]")}>
        <div className="flex items-center gap-3">
          <span
            aria-hidden="true"
            className="grid size-11 flex-none place-items-center rounded-md bg-accent-tint text-accent-text"
          >
            <ImageIcon className="size-5" />
          </span>
          <div className="min-w-0 flex-1">
            <h4 className="flex items-center gap-1.5 font-medium">
              Quarnel
              {installation?.keyRejected && <TriangleAlert className="size-3.5 text-warning" />}
            </h4>
            <p className="truncate text-ink-secondary text-sm">
              {installation ? imageServiceAccountSummary(installation) : translate("connectors.quarnel.blurb")}
            </p>
          </div>
          {(installation || !compact) && (
            <Button aria-expanded={isOpen} disabled={isRunning} onClick={toggleOpen}>
              {translate(installation ? "connectors.quarnel.manage" : "connectors.quarnel.connect")}
            </Button>
          )}
        </div>
        {isBodyShown && (
          <div className="mt-3 pl-14 phone:pl-0">
            {installation && !installation.keyRejected && !isReplacingKey ? (
              <AccountDetails
                account={installation.account}
                botName={botName}
                compact={compact}
                isBusy={isRunning}
                onReplaceKey={() => setReplacing(true)}
                onDisconnect={disconnect}
              />
            ) : (
              <KeyForm
                reason={!installation ? "new" : installation.keyRejected ? "rejected" : "replacing"}
                isBusy={isRunning}
                onSave={connect}
                onCancel={() => setReplacing(false)}
              />
            )}
            <ErrorLine text={error} />
          </div>
        )}
      </div>
    </section>
  );
}
