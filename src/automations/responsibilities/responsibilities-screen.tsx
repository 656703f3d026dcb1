import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch } from "@/store";
import { PageHeader, SegmentedControl } from "@/ui";
import { RoutinesError } from "../load-status";
import { useRefreshedRoutines } from "../use-refreshed-routines";
import { BotGoalsCard } from "./bot-goals-card";

/** What each bot looks after without being asked, one bot at a time. */
export function ResponsibilitiesScreen({ onBack }: { readonly onBack: () => void }) {
  useRefreshedRoutines();
  const dispatch = useDispatch();
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => !hidden));
  const routines = useAppStore((state) => state.routines);
  const selectedId = useAppStore((state) => state.selectedId);
  const [chosenId, setChosenId] = useState(selectedId);
  const bot = bots.find(({ id }) => id === chosenId) ?? bots[0];
  return (
    <main className="flex min-h-0 min-w-0 flex-1 flex-col bg-app">
      <PageHeader
        title={translate("responsibilities.title")}
        detail={<p className="text-ink-secondary">{translate("responsibilities.subtitle")}</p>}
        backLabel={translate("responsibilities.back")}
        onBack={onBack}
      >
        {bot && bots.length > 1 && (
          <div className="flex">
            <SegmentedControl
              label={translate("responsibilities.botsAria")}
              role="tablist"
              value={bot.id}
              onChange={setChosenId}
              options={bots.map((option) => ({
                value: option.id,
                label: (
                  <span className="flex items-center gap-1.5">
                    <BotAvatar bot={option} size={22} animated={false} label="" />
                    <span className="max-w-45 truncate">{option.name}</span>
                  </span>
                ),
              }))}
            />
          </div>
        )}
        <RoutinesError />
      </PageHeader>
      <div className="min-h-0 flex-1 overflow-y-auto p-5 phone:p-3">
        {bot ? (
          <BotGoalsCard
            key={bot.id}
            bot={bot}
            routines={routines}
            onOpenRoutines={() => dispatch({ type: "showRoutines", botId: bot.id })}
          />
        ) : (
          <p className="text-ink-secondary">{translate("responsibilities.noBots")}</p>
        )}
      </div>
    </main>
  );
}
