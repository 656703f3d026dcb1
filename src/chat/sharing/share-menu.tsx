import { Share } from "lucide-react";
import { Suspense } from "react";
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
        label="Export conversation"
        hint="Export conversation as Markdown"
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
