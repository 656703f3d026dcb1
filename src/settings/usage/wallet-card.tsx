import { translate } from "@/lib/language/translate";
import { openLink } from "@/lib/links/open-link";
import { formatUsd, LOW_CREDITS_THRESHOLD } from "@/lib/settings/credits";
import { useCredits } from "@/lib/settings/use-credits";
import { Button, SettingsCard } from "@/ui";
import { classNames } from "@/ui/class-names";

export function WalletCard() {
  const credits = useCredits();
  if (!credits) return null;
  const { total, billingUrl } = credits;
  const isLow = total < LOW_CREDITS_THRESHOLD;
  return (
    <SettingsCard title={translate("usage.wallet.title")} subtitle={translate("usage.wallet.subtitle")}>
      <div className="flex items-center justify-between gap-4">
        <p className={classNames("fact text-2xl!", isLow && "text-warning")}>{formatUsd(total)}</p>
        {billingUrl && <Button onClick={() => openLink(billingUrl)}>{translate("usage.wallet.add")}</Button>}
      </div>
      {isLow && <p className="mt-1 text-sm text-warning">{translate("usage.wallet.low")}</p>}
      <dl className="mt-3 grid gap-2 empty:hidden sm:grid-cols-3">
        <CreditTile kind="plan" amount={credits.expiring} />
        <CreditTile kind="topUps" amount={credits.nonExpiring} />
        <CreditTile kind="daily" amount={credits.daily} />
      </dl>
    </SettingsCard>
  );
}

function CreditTile({
  kind,
  amount,
}: {
  readonly kind: "plan" | "topUps" | "daily";
  readonly amount: number | undefined;
}) {
  if (amount === undefined) return null;
  return (
    <div className="rounded-md bg-inset px-3 py-2.5">
      <dt className="text-ink-secondary text-sm">{translate(`usage.wallet.${kind}`)}</dt>
      <dd className="fact text-lg!">{formatUsd(amount)}</dd>
      <dd className="text-ink-secondary text-xs">{translate(`usage.wallet.${kind}Hint`)}</dd>
    </div>
  );
}
