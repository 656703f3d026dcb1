import { useEffect, useEffectEvent, useState } from "react";
import { translate } from "@/lib/language/translate";
import { useAction } from "@/lib/local-api/use-action";
import { useAppStore, useSaveConfig } from "@/store";
import { ErrorLine, TextField } from "@/ui";

export function ProfileNameSetting() {
  const profile = useAppStore(({ config }) => config?.profile);
  const saveConfig = useSaveConfig();
  const saving = useAction({ title: translate("settings.profile.title") });
  /** The text being edited. Without it, the field shows the stored name. */
  const [draft, setDraft] = useState<string>();
  const name = draft ?? profile?.name ?? "";

  const storeName = () => saveConfig({ profile: { name: name.trim() } }, { method: "PUT" });
  const saveName = () =>
    saving.runNext(async () => {
      await storeName();
      setDraft((current) => (current === name ? undefined : current));
    });
  // A reload triggers no blur event, so also save when the user pauses. Keep the draft then: the stored name is
  // trimmed, so showing it would remove a space that was just typed.
  const saveWhileTyping = useEffectEvent(() => void saving.runNext(storeName));
  useEffect(() => {
    if (draft === undefined) return;
    const timer = setTimeout(saveWhileTyping, 400);
    return () => clearTimeout(timer);
  }, [draft]);
  // Closing the dialog with Escape removes the field without a blur event.
  const saveDraft = useEffectEvent(() => draft !== undefined && saveName());
  useEffect(() => () => void saveDraft(), []);

  return (
    <>
      <div className="grid gap-2 md:grid-cols-2">
        <TextField
          label={translate("settings.profile.name")}
          placeholder={translate("settings.profile.name")}
          value={name}
          onChange={({ target }) => setDraft(target.value)}
          onBlur={saveName}
        />
        <TextField
          readOnly
          label={translate("phone.signIn.email")}
          title={translate("settings.profile.emailHint")}
          className="border-hairline! text-ink-secondary!"
          value={profile?.email ?? ""}
        />
      </div>
      <ErrorLine text={saving.error} />
    </>
  );
}
