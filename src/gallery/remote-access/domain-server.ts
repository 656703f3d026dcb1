import { Observable } from "@/lib/observable/observable";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPost } from "@/orvane/backend/router/router";
import { normalizeCustomDomain } from "@/remote-access/custom-domain/domain-name";

const FALLBACK_URL = "https://acme.servers.example.com";

/** Simulates a self-hosted server that supports custom domains. */
export class DomainServer {
  readonly settings = new Observable({ isSupported: true, knowsAddress: true });
  #domain: string | null = null;

  registerRoutes(): void {
    registerGet("/api/settings/custom-domain", () => jsonResponse(this.#status()));
    registerPost("/api/settings/custom-domain", async ({ body }) => {
      const domain = normalizeCustomDomain(String((await body()).domain));
      if (!domain) throw new HttpError("Enter a public domain, such as bots.example.com, without a path or a port.");
      this.#domain = domain;
      return jsonResponse(this.#status());
    });
    registerDelete("/api/settings/custom-domain", () => {
      this.#domain = null;
      return jsonResponse(this.#status());
    });
  }

  #status() {
    const { isSupported, knowsAddress } = this.settings.get();
    return {
      supported: isSupported,
      customDomain: this.#domain,
      serverIpv4: knowsAddress ? "192.0.2.7" : null,
      publicUrl: this.#domain ? `https://${this.#domain}` : FALLBACK_URL,
      fallbackUrl: FALLBACK_URL,
      webhookPort: 8790,
      appPort: 8787,
    };
  }
}
