import { Suspense } from "react";
import { BotRoutinesCard } from "@/automations";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";

export function RoutinesSection({ bot }: { readonly bot: Bot }) {
  const routines = useAppStore((state) => state.routines.filter(({ botId }) => botId === bot.id));
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  return (
    <Suspense>
      <BotRoutinesCard bot={bot} routines={routines} runs={runs} />
    </Suspense>
  );
}
