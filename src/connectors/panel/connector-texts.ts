import type { ConnectorAccount } from "@/lib/connectors/connector-state";
import { inQuotationMarks, withParenthesis } from "@/lib/language/punctuation";
import { translate } from "@/lib/language/translate";
import type { ConnectionCheckState } from "./bot-connections";

interface ActionFlags {
  readonly busy: boolean;
  readonly included: boolean;
  readonly canContinue: boolean;
  readonly pending: boolean;
  readonly hasAccounts: boolean;
  readonly failed: boolean;
}

/** The text of a service's button; undefined while it shows a spinner. */
export function connectorActionLabel(check: ConnectionCheckState, flags: ActionFlags): string | undefined {
  if (flags.busy) return undefined;
  if (flags.included) return translate("connectors.action.included");
  if (check === "loading") return translate("connectors.action.checking");
  if (check === "error") return translate("connectors.action.unavailable");
  if (flags.canContinue) return translate("connectors.action.continue");
  if (flags.pending) return translate("connectors.action.checkStatus");
  if (flags.hasAccounts) return translate("connectors.action.addAccount");
  return translate(flags.failed ? "connectors.action.retry" : "connectors.action.connect");
}

export function disconnectConfirmText(service: string, { id, alias }: ConnectorAccount): string {
  const identity = alias ? withParenthesis(inQuotationMarks(alias), id) : inQuotationMarks(id);
  return translate("connectors.disconnectConfirm", { identity, service });
}

/** The title and text of the list of connections while it is empty. */
export function connectorsEmptyState(check: ConnectionCheckState): { title: string; description: string } {
  const name = ({ loading: "loading", error: "error", ready: "none" } as const)[check];
  return {
    title: translate(`connectors.empty.${name}Title`),
    description: translate(`connectors.empty.${name}Desc`),
  };
}
