import { Check, ChevronDown } from "lucide-react";
import { type KeyboardEvent, type SubmitEvent, useId, useRef, useState } from "react";
import type { ConnectorAccount, ConnectorCatalogCard, ConnectorState } from "@/lib/connectors/connector-state";
import { isImeComposing } from "@/lib/keyboard/composition";
import { translate } from "@/lib/language/translate";
import { memo } from "@/lib/language/use-language";
import { Button, ModalShell, TextField } from "@/ui";
import { ConnectorLogo } from "../connector-logo";
import { hasFailed, isInUse } from "../merge-services";
import type { BotConnections, ConnectionCheckState } from "./bot-connections";
import { connectorActionLabel, disconnectConfirmText } from "./connector-texts";

/** Services that the platform cannot connect, because they require the user's own developer app. */
const SELF_HOST_ONLY_SLUGS: readonly string[] = ["twitter", "x"];

const LABEL_LENGTH_MAX = 64;
const NOT_CONNECTED: ConnectorState = { connected: false };

export interface ConnectorRowProps {
  readonly card: ConnectorCatalogCard;
  readonly state: ConnectorState | undefined;
  readonly check: ConnectionCheckState;
  readonly isConfigured: boolean;
  /** "managed" if the platform connects the apps. */
  readonly mode: string;
  readonly isBusy: boolean;
  readonly canContinue: boolean;
  /** The text in the form for a new account's label; undefined while the form is closed. */
  readonly label: string | undefined;
  readonly connections: BotConnections;
}

/** One service of the catalogue, with its accounts. Memoised, because there can be hundreds. */
export const ConnectorRow = memo(function ConnectorRow(props: ConnectorRowProps) {
  const { card, state = NOT_CONNECTED, check, isBusy, canContinue, connections } = props;
  const { connected, pending = false, accounts = [] } = state;
  const failed = hasFailed(state);
  const isIncluded = card.noAuth || (isInUse(state) && connected && accounts.length === 0 && !pending && !failed);
  const isSelfHostOnly = props.mode === "managed" && SELF_HOST_ONLY_SLUGS.includes(card.slug.trim().toLowerCase());
  const selfHostReason = isSelfHostOnly ? translate("connectors.selfHostOnlyReason") : undefined;
  const flags = {
    busy: isBusy,
    included: isIncluded,
    canContinue: pending && canContinue,
    pending,
    hasAccounts: accounts.length > 0,
    failed,
  };
  const secondLine = selfHostReason ?? statusText(card, flags);
  const action = useRef<HTMLButtonElement>(null);
  function closeLabelForm() {
    connections.toggleLabelForm(card.slug);
    action.current?.focus();
  }
  return (
    <li className="flex flex-col gap-2 py-2.5">
      <div className="flex items-center gap-3">
        <ConnectorLogo key={card.logo} card={card} />
        <div className="min-w-0 flex-1">
          <h4 className="truncate font-medium">{card.label}</h4>
          <p className="truncate text-ink-secondary text-sm" title={secondLine}>
            {secondLine}
          </p>
        </div>
        <Button
          ref={action}
          busy={isBusy}
          disabled={!props.isConfigured || check !== "ready" || isIncluded || isSelfHostOnly}
          title={selfHostReason}
          aria-label={isBusy ? card.label : undefined}
          aria-description={card.label}
          onClick={() => (pending ? connections.continueConnecting(card.slug) : connections.toggleLabelForm(card.slug))}
        >
          {isSelfHostOnly ? translate("connectors.selfHostOnly") : connectorActionLabel(check, flags)}
        </Button>
      </div>
      {accounts.length > 0 && <Accounts card={card} accounts={accounts} isBusy={isBusy} connections={connections} />}
      {props.label !== undefined && !pending && (
        <LabelForm
          service={card.label}
          label={props.label}
          hasAccounts={accounts.length > 0}
          isBusy={isBusy}
          connections={connections}
          onCancel={closeLabelForm}
        />
      )}
    </li>
  );
});

interface StatusFlags {
  readonly canContinue: boolean;
  readonly pending: boolean;
  readonly hasAccounts: boolean;
  readonly failed: boolean;
}

function statusText({ blurb }: ConnectorCatalogCard, { canContinue, pending, hasAccounts, failed }: StatusFlags) {
  if (pending) return translate(canContinue ? "connectors.finishSetup" : "connectors.finishSetupOrDisconnect");
  return failed && !hasAccounts ? translate("connectors.authExpired") : blurb;
}

interface AccountsProps extends Pick<ConnectorRowProps, "card" | "isBusy" | "connections"> {
  readonly accounts: readonly ConnectorAccount[];
}

function Accounts({ card, accounts, isBusy, connections }: AccountsProps) {
  const [isOpen, setOpen] = useState(false);
  const [leaving, setLeaving] = useState<ConnectorAccount>();
  const listId = useId();
  const [first, ...others] = accounts;
  return (
    <div className="pl-14">
      <Button
        variant="plain"
        data-testid="connector-accounts-toggle"
        aria-expanded={isOpen}
        aria-controls={isOpen ? listId : undefined}
        className="-ml-2.5"
        onClick={() => setOpen(!isOpen)}
      >
        <span className="truncate">
          {others.length > 0 ? `${accounts.length} accounts` : (first?.alias ?? first?.id)}
        </span>
        <ChevronDown
          className={isOpen ? "size-3.5 rotate-180 transition-transform" : "size-3.5 transition-transform"}
        />
      </Button>
      {isOpen && (
        <ul id={listId} className="divide-y">
          {accounts.map((account) => (
            <li key={account.id} className="flex items-center gap-2 py-2">
              {account.status.toLowerCase() === "active" && <Check className="flex-none text-success" />}
              <span className="min-w-0 flex-1">
                <span className="block truncate">{account.alias ?? account.id}</span>
                <span className="flex text-ink-secondary text-sm">
                  {account.alias && <span className="truncate">{account.id}</span>}
                  <span className="flex-none whitespace-pre">
                    {account.alias && " · "}
                    {account.status.toLowerCase()}
                  </span>
                </span>
              </span>
              <Button
                disabled={isBusy}
                aria-label={translate("connectors.disconnectAria", {
                  account: account.alias ?? account.id,
                  service: card.label,
                })}
                onClick={() => setLeaving(account)}
              >
                {translate("connectors.disconnect")}
              </Button>
            </li>
          ))}
        </ul>
      )}
      {leaving && (
        <ModalShell
          open
          title={translate("connectors.disconnect")}
          body={disconnectConfirmText(card.label, leaving)}
          confirmLabel={translate("connectors.disconnect")}
          onCancel={() => setLeaving(undefined)}
          onConfirm={() => {
            setLeaving(undefined);
            void connections.disconnectAccount(card.slug, leaving.id);
          }}
        />
      )}
    </div>
  );
}

interface LabelFormProps extends Pick<ConnectorRowProps, "isBusy" | "connections"> {
  readonly service: string;
  readonly label: string;
  readonly hasAccounts: boolean;
  readonly onCancel: () => void;
}

/** Asks for the label that tells a new account apart from the others of its service. */
function LabelForm({ service, label, hasAccounts, isBusy, connections, onCancel }: LabelFormProps) {
  function cancelOnEscape(event: KeyboardEvent) {
    if (event.key !== "Escape" || isImeComposing(event.nativeEvent)) return;
    event.preventDefault(); // keeps the dialog open
    onCancel();
  }
  function submit(event: SubmitEvent) {
    event.preventDefault();
    void connections.authorizeConnector();
  }
  return (
    <form className="flex gap-2 pl-14 phone:pl-0" onSubmit={submit} onKeyDown={cancelOnEscape}>
      <TextField
        autoFocus
        label={translate(hasAccounts ? "connectors.aliasAriaAnother" : "connectors.aliasAriaNew", { service })}
        placeholder={translate("connectors.aliasPlaceholder")}
        maxLength={LABEL_LENGTH_MAX}
        className="min-w-0 flex-1"
        value={label}
        onChange={({ target }) => connections.setLabel(target.value)}
      />
      <Button type="submit" variant="accent" size="large" disabled={isBusy || !label.trim()}>
        {translate("connectors.action.continue")}
      </Button>
    </form>
  );
}
