import { Globe } from "lucide-react";
import { hostOf, withScheme } from "@/lib/tools/search-results";
import { ResultFrame } from "./result-frame";

/** The host and path of a fetched web page. */
export function PageToolView({ url }: { readonly url: string }) {
  const address = withScheme(url);
  const path = URL.canParse(address) ? new URL(address).pathname : "/";
  return (
    <ResultFrame testId="tool-view-page" className="flex items-center gap-2.5 px-3 py-2">
      <Globe className="text-ink-secondary" />
      <span className="min-w-0">
        <span className="block truncate font-medium">{hostOf(url) ?? url}</span>
        {path !== "/" && (
          <span dir="ltr" className="block truncate text-start text-ink-secondary text-sm">
            {path}
          </span>
        )}
      </span>
    </ResultFrame>
  );
}
