import { Coins } from "lucide-react";
import type { KeyboardEvent, SyntheticEvent } from "react";
import { isNativeIos } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { openLink } from "@/lib/links/open-link";
import { dollarsToCredits, formatUsd, LOW_CREDITS_THRESHOLD } from "@/lib/settings/credits";
import { useCredits } from "@/lib/settings/use-credits";
import { classNames } from "@/ui/class-names";
import { isPressKey } from "@/ui/is-press-key";

/** The credit balance, linking to billing. It is a button only when there is a billing URL. */
export function CreditsPill() {
  const credits = useCredits();
  if (!credits || isNativeIos()) return null;
  const { total, daily, billingUrl } = credits;
  const amount = dollarsToCredits(total);
  const dailyAmount = dollarsToCredits(daily ?? 0);
  const hint = [
    `${amount.toLocaleString("en-US")} credits`,
    dailyAmount !== 0 && `${dailyAmount.toLocaleString("en-US")} daily`,
  ]
    .filter(Boolean)
    .join(" · ");

  function openBilling(event: SyntheticEvent) {
    event.preventDefault();
    if (billingUrl) openLink(billingUrl);
  }
  const link = billingUrl && {
    role: "button",
    tabIndex: 0,
    onClick: openBilling,
    onKeyDown: (event: KeyboardEvent) => {
      if (isPressKey(event)) openBilling(event);
    },
  };
  return (
    <span
      title={billingUrl ? `${hint} — ${translate("settings.billing.open")}` : hint}
      className={classNames(
        "-mr-1.75 flex h-chip flex-none items-center gap-1.25 rounded-sm px-1.75 text-sm transition-colors",
        total < LOW_CREDITS_THRESHOLD ? "text-warning" : "text-ink-secondary",
        billingUrl && "hover:bg-raised-hover hover:text-ink",
      )}
      {...link}
    >
      <Coins className="size-3.5" />
      <span className="fact">{formatUsd(total)}</span>
    </span>
  );
}
