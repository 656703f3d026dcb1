import { ignored } from "@shared/errors/ignored";
import { CircleHelp, Info, Keyboard, LogOut, Settings, Smartphone } from "lucide-react";
import { Suspense, useState } from "react";
import { shortcutLabel } from "@/lib/keyboard/shortcuts";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { documentationUrl, openExternalLink } from "@/lib/links/open-link";
import { profileDisplayName, profileInitials } from "@/lib/names/profile-name";
import { showNotice } from "@/lib/notices/notices";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { useAppStore, useDispatch } from "@/store";
import { InitialsBadge, KeyCap } from "@/ui";
import { type SidebarMenuItem, SidebarPopoverMenu } from "../footer/sidebar-popover-menu";
import { FOOTER_ROW } from "../footer/sidebar-tools-menu";
import { CreditsPill } from "./credits-pill";
import { hasMobileApp, MobileAppDialog } from "./mobile-app-dialog";
import { useUpdateMenuItem } from "./update-phase";

const AboutDialog = lazy(async () => ({ default: (await import("./about-dialog")).AboutDialog }));

/** The user's name and credits in the sidebar footer. Opens a menu with settings, updates, help and sign-out. */
export function AccountMenu() {
  const profile = useAppStore(({ config }) => config?.profile);
  const update = useUpdateMenuItem();
  const [dialog, setDialog] = useState<"about" | "mobile-app">();
  const items = useAccountItems(setDialog);
  const name = profileDisplayName(profile);
  const close = () => setDialog(undefined);
  return (
    <div data-account-menu className="relative">
      <SidebarPopoverMenu
        items={update ? withUpdateItem(items, update.item) : items}
        label={name}
        side="top"
        triggerClassName={`${FOOTER_ROW} h-10!`}
        renderTrigger={() => (
          <>
            <InitialsBadge initials={profileInitials(profile)} size={28} />
            <span className="min-w-0 flex-1 truncate pr-16 text-start font-medium">{name}</span>
            {update?.showUpdateBadge && <UpdateBadge {...update.item} />}
          </>
        )}
      />
      {/* A sibling laid over the trigger: a button must not contain another control. */}
      <span className={`absolute top-1/2 -translate-y-1/2 ${update?.showUpdateBadge ? "right-10" : "right-2.5"}`}>
        <CreditsPill />
      </span>
      <Suspense>{dialog === "about" && <AboutDialog onClose={close} />}</Suspense>
      {dialog === "mobile-app" && <MobileAppDialog onClose={close} />}
    </div>
  );
}

function UpdateBadge({ label, icon, attention }: SidebarMenuItem) {
  return (
    <span
      role="img"
      aria-label={label}
      title={label}
      className={`grid size-5 flex-none place-items-center rounded-full [&_svg]:size-3.5 ${
        attention === "danger" ? "bg-danger-tint text-danger" : "bg-accent-tint text-accent-text"
      }`}
    >
      {icon}
    </span>
  );
}

function useAccountItems(openDialog: (dialog: "about" | "mobile-app") => void): readonly SidebarMenuItem[] {
  const dispatch = useDispatch();
  const items: readonly (SidebarMenuItem | false)[] = [
    hasMobileApp() && {
      key: "phone",
      label: translate("sidebar.menu.mobileApp"),
      icon: <Smartphone />,
      onSelect: () => openDialog("mobile-app"),
    },
    {
      key: "settings",
      label: translate("sidebar.menu.settings"),
      icon: <Settings />,
      onSelect: () => dispatch({ type: "toggleAppSettings" }),
    },
    {
      key: "shortcuts",
      label: translate("sidebar.account.shortcuts"),
      icon: <Keyboard />,
      trailing: <KeyCap>{shortcutLabel("shortcuts-cheat-sheet")}</KeyCap>,
      onSelect: () => dispatch({ type: "toggleShortcuts", open: true }),
    },
    {
      key: "about",
      label: translate("sidebar.menu.about"),
      icon: <Info />,
      separatorBefore: true,
      onSelect: () => openDialog("about"),
    },
    {
      key: "help",
      label: translate("sidebar.menu.help"),
      icon: <CircleHelp />,
      onSelect: () => openExternalLink(documentationUrl(APP_CONFIG.webUrl)),
    },
    {
      key: "sign-out",
      label: translate("sidebar.menu.signOut"),
      icon: <LogOut />,
      separatorBefore: true,
      onSelect: signOut,
    },
  ];
  return items.filter((item) => item !== false);
}

/** Inserts the update item before "About". */
function withUpdateItem(items: readonly SidebarMenuItem[], update: SidebarMenuItem): readonly SidebarMenuItem[] {
  const at = items.findIndex(({ key }) => key === "about");
  return items.toSpliced(at, 0, update);
}

/** Reloads even if the request fails, so that the user's data does not stay on screen. */
function signOut(): void {
  // With a slow connection, saving the last changes takes seconds.
  setTimeout(() => showNotice({ text: translate("phone.signOutBusy"), shownMs: Number.POSITIVE_INFINITY }), 500);
  fetch("/api/auth/sign-out", { method: "POST" })
    .catch(ignored("the page reloads either way"))
    .finally(() => location.reload());
}
