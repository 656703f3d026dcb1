import { desktopBridge, isNativeIos } from "@/lib/bridge/bridge";
import { translate } from "@/lib/language/translate";
import { documentationUrl, legalPageUrl, openExternalLink } from "@/lib/links/open-link";
import { APP_CONFIG } from "@/lib/settings/app-config";
import { Button, Dialog } from "@/ui";
import { BrandMark } from "@/ui/brand-mark";

const SYSTEM_NAMES: ReadonlyMap<string, string> = new Map([
  ["darwin", "macOS"],
  ["win32", "Windows"],
  ["linux", "Linux"],
]);

/** Shows the app's name and version, with links to documentation and legal pages. */
export function AboutDialog({ onClose }: { readonly onClose: () => void }) {
  const { webUrl, version, productName } = APP_CONFIG;
  const isIos = isNativeIos();
  const system = SYSTEM_NAMES.get(desktopBridge()?.platform ?? "");
  const links = isIos
    ? [
        ["Docs", documentationUrl(webUrl)],
        ["Terms", legalPageUrl(webUrl, "terms")],
        ["Privacy", legalPageUrl(webUrl, "privacy")],
      ]
    : [
        ["Orvane", webUrl],
        ["Docs", documentationUrl(webUrl)],
        ["Releases", `${webUrl}/download`],
        ["License", `${webUrl}/legal`],
      ];
  return (
    <Dialog
      title={isIos ? "Orvane" : productName}
      description={["Version", version, system && `· ${system}`].filter(Boolean).join(" ")}
      onClose={onClose}
      footer={
        <Button size="large" autoFocus onClick={onClose}>
          {translate("common.close")}
        </Button>
      }
    >
      <div className="flex items-center gap-4">
        <BrandMark className="size-12 flex-none" />
        <div>
          <p>
            {isIos
              ? "Your team of agents, on your iPhone and iPad."
              : "The Orvane desktop app: your team of agents, running on Orvane."}
          </p>
          <p className="mt-2 flex gap-3">
            {links.map(([label = "", address = ""]) => (
              <button
                key={label}
                type="button"
                className="rounded-xs text-accent-text hover:underline"
                onClick={() => openExternalLink(address)}
              >
                {label}
              </button>
            ))}
          </p>
        </div>
      </div>
    </Dialog>
  );
}
