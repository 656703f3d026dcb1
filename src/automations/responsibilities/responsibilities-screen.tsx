import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { BotAvatar } from "@/mascot";
import { useAppStore, useDispatch } from "@/store";
import { SegmentedControl, ToolPage } from "@/ui";
import { RoutinesError } from "../load-status";
import { useRefreshedRoutines } from "../use-refreshed-routines";
import { BotGoalsCard } from "./bot-goals-card";

/** Shows a bot's goals, schedule and webhooks, one bot at a time. */
export function ResponsibilitiesScreen({ onBack }: { readonly onBack: () => void }) {
  useRefreshedRoutines();
  const dispatch = useDispatch();
  const bots = useAppStore((state) => state.bots.filter(({ hidden }) => !hidden));
  const routines = useAppStore((state) => state.routines);
  const selectedId = useAppStore((state) => state.selectedId);
  const [chosenId, setChosenId] = useState(selectedId);
  const bot = bots.find(({ id }) => id === chosenId) ?? bots[0];
  return (
    <ToolPage
      title={translate("responsibilities.title")}
      description={translate("responsibilities.subtitle")}
      backLabel={translate("responsibilities.back")}
      onBack={onBack}
      toolbar={
        bot &&
        bots.length > 1 && (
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
        )
      }
    >
      <RoutinesError />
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
    </ToolPage>
  );
}
