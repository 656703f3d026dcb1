import { desktopBridge } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { reportIfSettingsPageFails } from "@/lib/links/open-settings-page";
import type { VoiceProblem } from "@/lib/voice/microphone-error";
import { Banner, Button } from "@/ui";

/** Explains why a dictation failed, with a link to the system's privacy settings if they can solve the problem. */
export function DictationProblem({ problem }: { readonly problem?: VoiceProblem }) {
  if (!problem) return null;
  const { message, settingsPane } = problem;
  const openSettings = desktopBridge()?.permOpenSettings;
  return (
    <div className="mb-1.5">
      <Banner
        tone="warning"
        action={
          settingsPane &&
          openSettings && (
            <Button onClick={() => reportIfSettingsPageFails(openSettings(settingsPane))}>
              {translate("composer.dictation.openSettings")}
            </Button>
          )
        }
      >
        {message}
      </Banner>
    </div>
  );
}
