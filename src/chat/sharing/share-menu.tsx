import { Share } from "lucide-react";
import { Suspense } from "react";
import { translate } from "@/lib/language/translate";
import { lazy } from "@/lib/language/use-language";
import { IconButton, usePopover } from "@/ui";
import type { ShareMenuContent } from "./share-menu-panel";

const ShareMenuPanel = lazy(() =>
  import("./share-menu-panel").then(({ ShareMenuPanel }) => ({ default: ShareMenuPanel })),
);

/** The button and menu that export a conversation and, with `share`, compact it and manage its public links. */
export function ShareMenu({ className, ...content }: ShareMenuContent & { readonly className?: string }) {
  const { isOpen, trigger, popover } = usePopover();
  return (
    <>
      <IconButton
        icon={<Share />}
        label={translate("chat.share.export")}
        hint={translate("chat.share.exportHint")}
        className={className}
        {...trigger}
      />
      {isOpen && (
        <Suspense>
          <ShareMenuPanel popover={popover} {...content} />
        </Suspense>
      )}
    </>
  );
}
