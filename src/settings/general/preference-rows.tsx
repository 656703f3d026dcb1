import { useState } from "react";
import { analyticsEnabled, setAnalyticsEnabled } from "@/lib/analytics/analytics";
import { translate } from "@/lib/language/translate";
import { setSimpleMode, useSimpleMode } from "@/lib/layout/simple-mode";
import { type QuietHours, readQuietHours, saveQuietHours } from "@/lib/notifications/quiet-hours";
import { playReplySound, setReplySoundEnabled, useReplySound } from "@/lib/sound/reply-sound";
import { Button, SettingRow, Switch, TextField } from "@/ui";

export function AnalyticsSetting() {
  const [isOn, setOn] = useState(analyticsEnabled);
  function toggle() {
    setOn(!isOn);
    setAnalyticsEnabled(!isOn);
  }
  return (
    <SettingRow title={translate("settings.analytics.title")} subtitle={translate("settings.analytics.subtitle")}>
      <Switch aria-label={translate("settings.analytics.aria")} checked={isOn} onClick={toggle} />
    </SettingRow>
  );
}

export function ReplySoundSetting() {
  const isOn = useReplySound();
  return (
    <SettingRow title={translate("settings.replySound.title")} subtitle={translate("settings.replySound.subtitle")}>
      <Button className="mr-1" onClick={() => playReplySound(true)}>
        {translate("settings.replySound.preview")}
      </Button>
      <Switch
        aria-label={translate("settings.replySound.aria")}
        checked={isOn}
        onClick={() => setReplySoundEnabled(!isOn)}
      />
    </SettingRow>
  );
}

export function QuietHoursSetting() {
  const [hours, setHours] = useState(readQuietHours);
  /** The field whose time is incomplete: its value is "" until every part is typed, which must not be stored. */
  const [incomplete, setIncomplete] = useState<"start" | "end">();
  function changeQuietHours(changes: Partial<QuietHours>) {
    const next = { ...hours, ...changes };
    setHours(next);
    saveQuietHours(next);
  }
  const renderTimeField = (end: "start" | "end", label: string) => (
    <TextField
      type="time"
      className="fact flex-none px-2! [&_::-webkit-calendar-picker-indicator]:hidden"
      label={label}
      value={incomplete === end ? "" : hours[end]}
      disabled={!hours.enabled}
      onChange={({ target }) => {
        setIncomplete(target.value ? undefined : end);
        if (target.value) changeQuietHours({ [end]: target.value });
      }}
      onBlur={() => setIncomplete(undefined)}
    />
  );
  return (
    <SettingRow title={translate("settings.quietHours.title")} subtitle={translate("settings.quietHours.subtitle")}>
      <Switch
        aria-label={translate("settings.quietHours.title")}
        checked={hours.enabled}
        onClick={() => changeQuietHours({ enabled: !hours.enabled })}
      />
      {renderTimeField("start", translate("settings.quietHours.from"))}
      <span className="text-ink-secondary">{translate("settings.quietHours.to")}</span>
      {renderTimeField("end", translate("settings.quietHours.until"))}
    </SettingRow>
  );
}

export function SimpleModeSetting() {
  const isOn = useSimpleMode();
  const title = translate("settings.simpleMode.title");
  return (
    <SettingRow title={title} subtitle={translate("settings.simpleMode.subtitle")}>
      <Switch aria-label={title} checked={isOn} onClick={() => setSimpleMode(!isOn)} />
    </SettingRow>
  );
}
