import { Check, Plug, X } from "lucide-react";
import { useEffect } from "react";
import { translate } from "@/lib/language/translate";
import { isWebAddress } from "@/lib/links/in-app-browser";
import { openConnectionPage } from "@/lib/links/open-connection-page";
import { useAction } from "@/lib/local-api/use-action";
import { pollEvery } from "@/lib/polling/poll-every";
import type { ConnectorMessage } from "@/lib/records/message";
import { Button, ErrorLine, IconButton, Spinner, StatusTag } from "@/ui";
import { AccessCard } from "./access-card";
import { type CardRequest, requestForCard } from "./card-request";

export interface ConnectorCardProps extends Omit<CardRequest, "messageId"> {
  readonly message: ConnectorMessage;
}

const STATUS_EVERY_MS = 4000;
/** Polling stops after this many requests, which takes five minutes. */
const MAX_STATUS_REQUESTS = 75;

/** A bot's request for an app that is not connected. The user signs in on the app's page, then the bot continues. */
export function ConnectorCard({ botId, threadId, message }: ConnectorCardProps) {
  const { label, description, status, resumed, dismissed, error } = message.connector;
  const isAuthorizing = status === "authorizing" && !dismissed;
  const isConnected = status === "connected";
  const messageId = message.id;
  const action = useAction({ key: `connector card ${messageId}`, title: label });
  const sendCardRequest = (name: string) => requestForCard("connector", { botId, threadId, messageId }, name);
  useEffect(
    () => (isAuthorizing ? watchSignIn({ botId, threadId, messageId }) : undefined),
    [isAuthorizing, botId, threadId, messageId],
  );
  if (dismissed) return null;

  async function connect() {
    const { url = "" } = await sendCardRequest("authorize");
    if (!isWebAddress(url)) throw new Error("The app's sign-in page has no valid address.");
    if (!(await openConnectionPage(url))) throw new Error(translate("connectors.card.popupBlocked"));
  }
  return (
    <AccessCard
      label={label}
      isTourAnchor={!isConnected}
      icon={label.trim().charAt(0).toUpperCase() || <Plug />}
      badge={isConnected && <StatusTag tone="success">{translate("connectors.card.connected")}</StatusTag>}
      close={
        !isConnected && (
          <IconButton
            icon={<X />}
            label={translate("connectors.card.notNow")}
            onClick={() => void action.run(() => sendCardRequest("dismiss"))}
          />
        )
      }
      status={<ConnectorStatus status={status} />}
      action={
        !isConnected ? (
          <Button
            variant="accent"
            busy={action.isRunning}
            icon={isAuthorizing && <Spinner className="text-current" />}
            onClick={() => void action.run(connect)}
          >
            {translate(connectText(status))}
          </Button>
        ) : resumed ? (
          <span className="flex min-h-control items-center gap-1.5 text-success">
            <Check /> {translate("connectors.card.continuing")}
          </span>
        ) : (
          <Button
            variant="accent"
            busy={action.isRunning}
            onClick={() => void action.run(() => sendCardRequest("resume"))}
          >
            {translate("connectors.card.continueTask")}
          </Button>
        )
      }
    >
      {isConnected ? (
        <p>{translate(resumed ? "connectors.card.resumed" : "connectors.card.paused")}</p>
      ) : (
        <>
          {description && <p>{description}</p>}
          <p className="mt-1 text-sm">{translate("connectors.card.signInHint")}</p>
        </>
      )}
      <ErrorLine text={action.error || error || ""} />
    </AccessCard>
  );
}

function ConnectorStatus({ status }: { readonly status: string | undefined }) {
  if (status === "connected") return translate("connectors.card.readyToUse");
  if (status !== "authorizing") return translate("connectors.card.requested");
  return (
    <>
      <Spinner /> {translate("connectors.card.waiting")}
    </>
  );
}

function connectText(status: string | undefined) {
  if (status === "authorizing") return "connectors.card.openAgain";
  return status === "failed" ? "connectors.card.tryAgain" : "connectors.card.connectSecurely";
}

/**
 * Polls the sign-in's status until the app is connected. The server then updates the card's message. Polling continues
 * while the page is hidden, because the user signs in elsewhere. Returns the function that stops it.
 */
function watchSignIn(card: CardRequest): () => void {
  let requests = 0;
  const stop = pollEvery(async () => {
    requests += 1;
    if (requests >= MAX_STATUS_REQUESTS) stop();
    const { connected } = await requestForCard("connector", card, "status");
    if (connected) stop();
  }, STATUS_EVERY_MS);
  return stop;
}
