import { formatNumber } from "@/lib/language/format-number";
import { translate } from "@/lib/language/translate";

const IMAGE_SERVICE_SEARCH_TEXT = "quarnel image images video audio music voice generate made by orvane";

/** A bot's connection to the image-generation service. The platform keeps the key. */
export interface ImageServiceInstallation {
  /** The service refused the stored key. */
  readonly keyRejected?: boolean;
  readonly accountLabel?: string;
  /** Missing if the service did not respond. */
  readonly account?: ImageServiceAccount;
}

export interface ImageServiceAccount {
  readonly name?: string;
  readonly email?: string;
  readonly plan?: string;
  readonly credits?: number;
  /** The daily limits of free generations. */
  readonly makerCaps?: readonly {
    readonly label: string;
    readonly remainingToday: number;
    readonly dailyLimit: number;
  }[];
}

export function matchesQuarnelSearch(search: string): boolean {
  return IMAGE_SERVICE_SEARCH_TEXT.includes(search.trim().toLowerCase());
}

/** A summary of the account: its owner, its plan and its credits, as far as they are known. */
export function imageServiceAccountSummary({ accountLabel, account = {} }: ImageServiceInstallation): string {
  const { name, email, plan, credits } = account;
  const parts = [
    accountLabel || name || email,
    plan && translate("connectors.quarnel.plan", { plan }),
    typeof credits === "number" && translate("connectors.quarnel.credits", { credits: formatNumber(credits) }),
  ];
  return parts.filter(Boolean).join(" · ") || translate("connectors.quarnel.connected");
}
