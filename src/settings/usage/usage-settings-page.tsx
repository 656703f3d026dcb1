import { isNativeIos } from "@/lib/bridge/bridge";
import { BotUsageCard } from "./bot-usage-card";
import { UsageHistoryCard } from "./usage-history-card";
import { WalletCard } from "./wallet-card";

export function UsageSettingsPage() {
  const showsMoney = !isNativeIos();
  return (
    <>
      {showsMoney && <WalletCard />}
      <BotUsageCard showsMoney={showsMoney} />
      <UsageHistoryCard showsMoney={showsMoney} />
    </>
  );
}
