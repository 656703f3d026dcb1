import { EffortChips, ModelPicker } from "@/chat";
import { SettingsCard } from "@/ui";
import { Hint } from "./section-parts";
import type { SectionProps } from "./use-bot-settings-derived";

export function BotModelSection({ bot, derived: { engine } }: SectionProps) {
  const defaultNote = bot.modelSelection.effort ? "" : " (Default: no level is sent)";
  const effortLabel = engine?.capabilities.modelVariants ? (
    <Label
      title="Reasoning"
      text="For groups, new threads, and the selected idle thread. Other existing threads keep their variant."
    />
  ) : (
    <Label title="Effort" text={`How hard this bot thinks in groups and new threads${defaultNote}`} />
  );
  return (
    <>
      <SettingsCard
        title="Default model"
        subtitle="For groups and new threads. Also updates the selected idle thread; other existing threads keep their model."
      >
        <ModelPicker bot={bot} contained />
      </SettingsCard>
      {/* The chips render their own card, because only they know whether the engine offers a choice. */}
      <EffortChips bot={bot} label={effortLabel} className="rounded-lg border px-4 py-3.5" />
    </>
  );
}

function Label({ title, text }: { readonly title: string; readonly text: string }) {
  return (
    <div>
      <h3 className="font-medium">{title}</h3>
      <Hint>{text}</Hint>
    </div>
  );
}
