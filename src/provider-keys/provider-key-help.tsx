import { ExternalLink, Info, TriangleAlert } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { openExternalLink } from "@/lib/links/open-link";
import { IconButton, Popover, TextLink, usePopover } from "@/ui";
import type { ProviderKeyCard } from "./provider-keys";

/** Explains what a key is for and where to get one. */
export function ProviderKeyHelp({ card }: { readonly card: ProviderKeyCard }) {
  const { label, description, warning, link, linkLabel } = card;
  const help = usePopover("dialog");
  return (
    <>
      <IconButton icon={<Info />} label={translate("keys.aboutAria", { label })} {...help.trigger} />
      <Popover label={translate("keys.helpAria", { label })} align="end" width={288} {...help.popover}>
        <div className="grid grid-cols-1 gap-2">
          <p>{description}</p>
          {warning && (
            <p className="flex gap-1.5 text-warning">
              <TriangleAlert className="mt-0.5 flex-none" />
              {warning}
            </p>
          )}
          <p>
            <TextLink
              onClick={() => {
                help.close();
                openExternalLink(link);
              }}
            >
              {linkLabel} <ExternalLink className="inline size-3.5" />
            </TextLink>
          </p>
        </div>
      </Popover>
    </>
  );
}
