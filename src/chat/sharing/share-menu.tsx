import { Share } from "lucide-react";
import { Suspense, useState } from "react";
import { lazy } from "@/lib/language/use-language";
import { IconButton, usePopover } from "@/ui";
import type { ShareMenuContent } from "./share-menu-panel";

const ShareMenuPanel = lazy(() =>
  import("./share-menu-panel").then(({ ShareMenuPanel }) => ({ default: ShareMenuPanel })),
);

/** The button and menu that export a conversation and, with `share`, compact it and manage its public links. */
export function ShareMenu({ className, ...content }: ShareMenuContent & { readonly className?: string }) {
  const { isOpen, trigger, popover } = usePopover();
  // The panel stays mounted once opened, so that a running request still reports its outcome after a reopen.
  const [wasOpened, setOpened] = useState(false);
  if (isOpen && !wasOpened) setOpened(true);
  return (
    <>
      <IconButton
        icon={<Share />}
        label="Export conversation"
        hint="Export conversation as Markdown"
        className={className}
        {...trigger}
      />
      {wasOpened && (
        <Suspense>
          <ShareMenuPanel popover={popover} {...content} />
        </Suspense>
      )}
    </>
  );
}
