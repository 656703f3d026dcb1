import { Smartphone } from "lucide-react";
import { useState } from "react";
import { translate } from "@/lib/language/translate";
import { IconButton } from "@/ui";
import { hasMobileApp, MobileAppDialog } from "./mobile-app-dialog";

/** Opens the phone apps' links from the icon sidebar, which has no account menu. */
export function MobileAppButton() {
  const [isOpen, setOpen] = useState(false);
  if (!hasMobileApp()) return null;
  return (
    <>
      <IconButton icon={<Smartphone />} label={translate("sidebar.menu.mobileApp")} onClick={() => setOpen(true)} />
      {isOpen && <MobileAppDialog onClose={() => setOpen(false)} />}
    </>
  );
}
