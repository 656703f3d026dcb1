import { translate } from "@/lib/language/translate";
import type { Configuration } from "@/lib/records/config";

type Profile = Configuration["profile"];

/** How the app addresses the signed-in user. */
export function profileDisplayName(profile: Profile): string {
  return profile?.name.trim() || profile?.email?.trim() || translate("sidebar.profile.you");
}

/** The initials of the user's first two names, or else the first letter of the e-mail address. */
export function profileInitials(profile: Profile): string {
  const name = profile?.name.trim();
  const words = name ? name.split(/\s+/, 2) : [profile?.email?.trim() ?? ""];
  return (
    words
      .map(([letter = ""]) => letter)
      .join("")
      .toUpperCase() || "?"
  );
}
