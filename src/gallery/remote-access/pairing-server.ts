import { Observable } from "@/lib/observable/observable";
import type { AuthSession } from "@/lib/session/session-client";
import { HttpError, jsonResponse } from "@/orvane/backend/router/responses";
import { registerDelete, registerGet, registerPost } from "@/orvane/backend/router/router";

const CODE_MS = 5 * 60_000;
const CODE_LETTERS = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
const PUBLIC_ADDRESS = "https://bots.example.com";
const OWN_ID = "this-browser";

interface Session {
  readonly id: string;
  readonly label: string;
  readonly email?: string;
  readonly scopes: readonly string[];
  readonly lastSeenAt: number;
}

interface Code {
  readonly code: string;
  readonly scopes: readonly string[];
  readonly expiresAt: number;
}

/** Simulates a server on which other devices can sign in with a one-time code. */
export class PairingServer {
  readonly settings = new Observable({ isChatOnly: false, hasPublicAddress: true });
  #code: Code | undefined;
  #sessions: readonly Session[] = [
    { id: "studio", label: "Firefox on Linux", scopes: ["client"], lastSeenAt: Date.now() - 90 * 60_000 },
  ];

  registerRoutes(): void {
    registerGet("/api/auth/session", () => jsonResponse(this.#ownSession()));
    registerGet("/api/auth/sessions", () => {
      this.#requireFullAccess();
      const { id, label, scopes } = this.#ownSession();
      const own: Session = { id, label, scopes, email: "mara@example.com", lastSeenAt: Date.now() };
      return jsonResponse({ sessions: [own, ...this.#sessions], current: OWN_ID });
    });
    registerPost("/api/auth/pairing", async ({ body }) => {
      this.#requireFullAccess();
      const { scopes } = (await body()) as { scopes: readonly string[] };
      this.#code = { code: newCode(), scopes, expiresAt: Date.now() + CODE_MS };
      const { code, expiresAt } = this.#code;
      const { hasPublicAddress } = this.settings.get();
      return jsonResponse({ code, expiresAt, ...(hasPublicAddress && { url: `${PUBLIC_ADDRESS}/pair#code=${code}` }) });
    });
    registerDelete("/api/auth/sessions/:id", ({ params }) => {
      this.#requireFullAccess();
      this.#sessions = this.#sessions.filter(({ id }) => id !== params.id);
      return jsonResponse({ ok: true });
    });
  }

  /** Simulates another device that signs in with the code, which is then used up. */
  pairDevice(label: string): void {
    if (!this.#code || Date.now() >= this.#code.expiresAt) return;
    const { scopes } = this.#code;
    this.#code = undefined;
    this.#sessions = [...this.#sessions, { id: crypto.randomUUID(), label, scopes, lastSeenAt: Date.now() }];
  }

  #ownSession(): Extract<AuthSession, { kind: "session" }> {
    const scopes = this.settings.get().isChatOnly ? ["client"] : ["admin", "client"];
    return { kind: "session", id: OWN_ID, label: "Chrome on Linux", scopes, expiresAt: Date.now() + 86_400_000 };
  }

  #requireFullAccess(): void {
    if (this.settings.get().isChatOnly) throw new HttpError("This device may not pair others.", 403);
  }
}

/** Generates a code with three groups of four characters. */
function newCode(): string {
  const bytes = crypto.getRandomValues(new Uint8Array(12));
  const letters = Array.from(bytes, (byte) => CODE_LETTERS[byte % CODE_LETTERS.length]).join("");
  return letters.replace(/(.{4})(?=.)/g, "$1-");
}
