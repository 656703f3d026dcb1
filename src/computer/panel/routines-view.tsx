import { Suspense } from "react";
import { BotRoutinesCard } from "@/automations";
import type { Bot } from "@/lib/records/bot";
import { useAppStore } from "@/store";

export function RoutinesView({ bot }: { readonly bot: Bot }) {
  const routines = useAppStore((state) => state.routines.filter(({ botId }) => botId === bot.id));
  const runs = useAppStore(({ routineRuns }) => routineRuns);
  return (
    <div className="min-h-0 flex-1 overflow-y-auto p-4">
      <Suspense>
        <BotRoutinesCard bot={bot} routines={routines} runs={runs} defaultRunOn="cloud" />
      </Suspense>
    </div>
  );
}
