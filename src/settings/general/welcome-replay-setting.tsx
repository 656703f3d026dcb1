import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { hintsWithoutTour, onboardingCompletion } from "@/lib/onboarding/onboarding-record";
import { useAppStore, useDispatch, useSaveConfig } from "@/store";
import { Button, ErrorLine, SettingRow } from "@/ui";

const SAVE_TIMEOUT_MS = 10_000;

export function WelcomeReplaySetting() {
  const dispatch = useDispatch();
  return (
    <SettingRow title={translate("settings.welcome.title")} subtitle={translate("settings.welcome.subtitle")}>
      <div className="flex flex-col gap-2 sm:items-end">
        <TourReplayButton />
        <Button onClick={() => dispatch({ type: "toggleWelcome", open: true })}>
          {translate("settings.welcome.replay")}
        </Button>
      </div>
    </SettingRow>
  );
}

/** Forgets which steps of the guided tour were seen, and starts it. */
export function TourReplayButton() {
  const record = useAppStore(({ config }) => config?.onboarding);
  const dispatch = useDispatch();
  const saveConfig = useSaveConfig();
  const saving = useAction({ title: translate("settings.welcome.appTour") });
  async function replayWelcome() {
    // The tour only runs after the welcome flow, so mark that as completed too.
    const completion = record?.completedAt ? {} : onboardingCompletion().onboarding;
    const onboarding = { hintsSeen: hintsWithoutTour(record), ...completion };
    await saveConfig({ onboarding }, { method: "PUT", timeoutMs: SAVE_TIMEOUT_MS });
  }
  return (
    <>
      <Button
        disabled={saving.isRunning}
        onClick={() => saving.run(replayWelcome, () => dispatch({ type: "toggleTour", open: true }))}
      >
        {translate("settings.welcome.appTour")}
      </Button>
      <ErrorLine text={saving.error && translate("onboarding.tour.error")} />
    </>
  );
}
