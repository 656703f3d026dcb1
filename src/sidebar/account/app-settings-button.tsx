import { translate } from "@/lib/language/translate";
import { profileInitials } from "@/lib/names/profile-name";
import { useAppStore, useDispatch } from "@/store";
import { InitialsBadge, Tooltip } from "@/ui";

/** Replaces the account menu in the icon sidebar. */
export function AppSettingsButton() {
  const profile = useAppStore(({ config }) => config?.profile);
  const dispatch = useDispatch();
  const label = translate("sidebar.appSettings");
  return (
    <Tooltip text={profile?.name.trim() || label}>
      <button
        type="button"
        aria-label={label}
        className="grid size-9 place-items-center rounded-full transition-colors hover:bg-raised-hover"
        onClick={() => dispatch({ type: "toggleAppSettings" })}
      >
        <InitialsBadge initials={profileInitials(profile)} size={28} />
      </button>
    </Tooltip>
  );
}
