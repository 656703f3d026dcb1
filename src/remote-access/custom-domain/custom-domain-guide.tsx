import { ExternalLink } from "lucide-react";
import { translate } from "@/lib/language/translate";
import { documentationUrl } from "@/lib/links/open-link";
import { APP_CONFIG, buildSetting } from "@/lib/settings/app-config";
import { Disclosure } from "@/ui";
import type { CustomDomainStatus } from "./domain-status";

/** The placeholder for the user's domain in examples. The guide's texts contain it too. */
export const EXAMPLE_HOST = "bots.example.com";

/** Explains how to put an HTTPS proxy in front of the server. */
export function CustomDomainGuide({ status }: { readonly status: CustomDomainStatus }) {
  return (
    <Disclosure label={translate("settings.domain.guide")}>
      <ol className="list-decimal space-y-3 pl-5">
        <li>{translate("settings.domain.dns")}</li>
        <li>
          <p>{translate("settings.domain.proxy")}</p>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a scrollable region must be reachable by keyboard */}
          <pre tabIndex={0} className="my-2 overflow-x-auto rounded-md bg-inset p-3 font-mono text-sm">
            {reverseProxyExample(status)}
          </pre>
          <p>{translate("settings.domain.proxyHint")}</p>
        </li>
        <li>{translate("settings.domain.verifyHint")}</li>
      </ol>
      <p className="text-warning">{translate("settings.domain.loopbackWarning")}</p>
      {!status.serverIpv4 && <p>{translate("settings.domain.ipAdminHint")}</p>}
      <p className="text-ink-secondary">{translate("settings.domain.scope")}</p>
      <a
        href={buildSetting("selfHostingGuideUrl", documentationUrl(APP_CONFIG.webUrl))}
        target="_blank"
        rel="noopener noreferrer"
        className="inline-flex w-fit items-center gap-1.5 text-accent-text underline underline-offset-2"
      >
        {translate("settings.domain.fullGuide")}
        <ExternalLink className="size-3.5" />
      </a>
    </Disclosure>
  );
}

/** A Caddy site that serves the app and its webhooks. Responses are streamed, so they must not be buffered. */
function reverseProxyExample({ webhookPort, appPort }: CustomDomainStatus): string {
  return `${EXAMPLE_HOST} {
    handle /hooks/* {
        reverse_proxy 127.0.0.1:${webhookPort ?? "WEBHOOK_PORT"}
    }
    handle {
        reverse_proxy 127.0.0.1:${appPort ?? "APP_PORT"} {
            flush_interval -1
        }
    }
}`;
}
