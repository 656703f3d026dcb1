import { isNativeShell, isRemoteClient } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { useIsPhoneLayout } from "@/lib/layout/layout-class";
import { canRecordAudio } from "@/lib/voice/microphones";
import { SettingsCard } from "@/ui";
import { StoreUpdateSetting } from "../updates/phone-update-cards";
import { UpdatesSetting } from "../updates/updates-setting";
import { DeleteAccountSetting } from "./delete-account-setting";
import { DiagnosticsExport } from "./diagnostics-export";
import { DictationEngineSetting } from "./dictation-engine-setting";
import { LanguageSetting } from "./language-setting";
import { MicrophoneSetting } from "./microphone-setting";
import { NotificationPermissionSetting } from "./notification-permission-setting";
import { AnalyticsSetting, QuietHoursSetting, ReplySoundSetting, SimpleModeSetting } from "./preference-rows";
import { ProfileNameSetting } from "./profile-name-setting";
import { SignOutButton } from "./sign-out-button";
import { WelcomeReplaySetting } from "./welcome-replay-setting";

export function GeneralSettings() {
  const isPhone = useIsPhoneLayout();
  return (
    <>
      <SettingsCard title={translate("settings.profile.title")} subtitle={translate("settings.profile.subtitle")}>
        <ProfileNameSetting />
      </SettingsCard>
      <SettingsCard>
        <LanguageSetting />
        <AnalyticsSetting />
      </SettingsCard>
      <SettingsCard>
        <ReplySoundSetting />
        {canRecordAudio() && <DictationEngineSetting />}
        {canRecordAudio() && <MicrophoneSetting />}
        <NotificationPermissionSetting />
        {!isRemoteClient() && <WelcomeReplaySetting />}
        {/* Quiet hours do not apply to the push notifications of the phone apps. */}
        {!isNativeShell() && <QuietHoursSetting />}
        <SimpleModeSetting />
        <UpdatesSetting />
        <StoreUpdateSetting />
        <DiagnosticsExport />
      </SettingsCard>
      <SettingsCard title={translate("settings.account.title")}>
        {isPhone && <SignOutButton />}
        <DeleteAccountSetting />
      </SettingsCard>
    </>
  );
}
