import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { Banner, Button } from "@/ui";
import type { Connection, ConnectionState } from "./use-connection";

const PROVIDER_NAMES: ReadonlyMap<string, string> = new Map([
  ["anthropic", "Anthropic"],
  ["openai", "OpenAI"],
  ["openrouter", "OpenRouter"],
]);

interface EnrolmentProps {
  readonly state: ConnectionState;
  readonly connection: Connection;
}

/** The organisation that this desktop belongs to, even if it cannot be reached now. */
export function Enrolment({ state, connection }: EnrolmentProps) {
  const { status, organization, email, branding } = state;
  const [question, setQuestion] = useState<"unasked" | "open" | "declined">("unasked");
  const canAsk = status === "connected" || status === "reauth-required";
  if (!canAsk && question === "open") setQuestion("unasked");
  const isBusy = connection.running !== undefined;
  return (
    <>
      <div className="flex max-w-full items-center gap-3">
        {branding.logo && (
          <img src={branding.logo} alt="Organization logo" className="size-10 rounded-md object-contain" />
        )}
        <div className="min-w-0">
          <p className="truncate font-medium">{organization?.name}</p>
          <p className="truncate text-ink-secondary text-sm">{email}</p>
        </div>
      </div>
      {status === "reauth-required" && <Banner tone="warning">{translate("organization.reauth")}</Banner>}
      {status === "connected" && <CompanyModels providers={state.providers} />}
      {question === "open" ? (
        <DisconnectQuestion
          isBusy={isBusy}
          onKeep={() => setQuestion("declined")}
          onDisconnect={connection.disconnect}
        />
      ) : (
        <div className="flex flex-wrap gap-2">
          {status !== "reauth-required" && (
            <Button
              busy={connection.running === "refresh"}
              disabled={isBusy && connection.running !== "refresh"}
              onClick={connection.refresh}
            >
              {translate("organization.refresh")}
            </Button>
          )}
          <Button
            ref={question === "declined" ? focusOnMount : undefined}
            disabled={isBusy}
            onClick={() => setQuestion("open")}
          >
            {translate("organization.disconnect")}
          </Button>
        </div>
      )}
      {status === "unavailable" && <p>{translate("organization.unavailable")}</p>}
    </>
  );
}

function CompanyModels({ providers }: Pick<ConnectionState, "providers">) {
  const hasModels = providers.some(({ configured, models }) => configured && models.length > 0);
  return (
    <>
      <p>{translate("organization.modelHelp")}</p>
      {hasModels ? (
        <ul className="w-full">
          {providers.map(({ id, configured, models }) => (
            <li key={id} className="flex justify-between gap-4 border-t py-2">
              <span className="font-medium">{PROVIDER_NAMES.get(id) ?? id}</span>
              <span className="text-ink-secondary">
                {configured
                  ? translate("organization.modelCount", { count: models.length })
                  : translate("organization.notConfigured")}
              </span>
            </li>
          ))}
        </ul>
      ) : (
        <p className="text-ink-secondary">{translate("organization.noModels")}</p>
      )}
    </>
  );
}

interface DisconnectQuestionProps {
  readonly isBusy: boolean;
  readonly onKeep: () => void;
  readonly onDisconnect: () => void;
}

function DisconnectQuestion({ isBusy, onKeep, onDisconnect }: DisconnectQuestionProps) {
  const title = translate("organization.disconnectTitle");
  return (
    // biome-ignore lint/a11y/useSemanticElements: a question is not a group of form fields
    <div role="group" aria-label={title} className="rounded-lg border border-danger/55 p-3">
      <p className="font-medium">{title}</p>
      <p className="mt-1 text-ink-secondary">{translate("organization.disconnectWarning")}</p>
      <div className="mt-3 flex flex-wrap justify-end gap-2">
        <Button ref={focusOnMount} disabled={isBusy} onClick={onKeep}>
          {translate("organization.keepConnection")}
        </Button>
        <Button variant="danger" busy={isBusy} onClick={onDisconnect}>
          {translate("organization.disconnectConfirm")}
        </Button>
      </div>
    </div>
  );
}

function focusOnMount(element: HTMLElement | null): void {
  element?.focus();
}
