import { ignored } from "@shared/errors/ignored";
import { useEffect, useState } from "react";
import { translate } from "@/lib/language/translate";
import { listMicrophones, type Microphone, selectedMicrophone, setSelectedMicrophone } from "@/lib/voice/microphones";
import { Button, SelectField, SettingRow } from "@/ui";
import { type MicrophoneTest, useMicrophoneTest } from "./use-microphone-test";

const SUBTITLES = {
  idle: "settings.microphone.subtitle",
  running: "settings.microphone.testHint",
  failed: "settings.microphone.unavailable",
} as const satisfies Record<MicrophoneTest["status"], string>;

export function MicrophoneSetting() {
  const microphones = useMicrophones();
  const [deviceId, setDeviceId] = useState(selectedMicrophone);
  const test = useMicrophoneTest(deviceId);
  const isRunning = test.status === "running";
  function chooseMicrophone(id: string) {
    setDeviceId(id);
    setSelectedMicrophone(id);
  }
  const title = translate("settings.microphone.title");
  return (
    <SettingRow
      title={title}
      subtitle={translate(SUBTITLES[test.status])}
      message={isRunning && <LevelBar label={title} level={test.level} />}
    >
      <SelectField
        className="min-w-0"
        label={title}
        value={microphones.some((microphone) => microphone.deviceId === deviceId) ? deviceId : ""}
        onChange={({ target }) => chooseMicrophone(target.value)}
      >
        <option value="">{translate("settings.microphone.systemDefault")}</option>
        {microphones.map((microphone) => (
          <option key={microphone.deviceId} value={microphone.deviceId}>
            {microphone.label}
          </option>
        ))}
      </SelectField>
      <Button size="large" onClick={isRunning ? test.stop : test.start}>
        {translate(isRunning ? "settings.microphone.stopTest" : "settings.microphone.test")}
      </Button>
    </SettingRow>
  );
}

function LevelBar({ label, level }: { readonly label: string; readonly level: number }) {
  const percent = Math.round(level * 100);
  return (
    // biome-ignore lint/a11y/useSemanticElements: a <meter> cannot be styled alike in all browsers
    <div
      role="meter"
      aria-label={label}
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={percent}
      className="h-1.5 w-60 max-w-full overflow-hidden rounded-full bg-raised sm:ml-auto"
    >
      <div className="h-full rounded-full bg-success transition-[width]" style={{ width: `${percent}%` }} />
    </div>
  );
}

/** The connected microphones, updated when a device is plugged in or removed. */
function useMicrophones(): readonly Microphone[] {
  const [microphones, setMicrophones] = useState<readonly Microphone[]>([]);
  useEffect(() => {
    const refresh = () => listMicrophones().then(setMicrophones, ignored("the last list stays"));
    void refresh();
    navigator.mediaDevices.addEventListener("devicechange", refresh);
    return () => navigator.mediaDevices.removeEventListener("devicechange", refresh);
  }, []);
  return microphones;
}
