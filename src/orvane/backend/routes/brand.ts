import { APP_CONFIG } from "@/lib/settings/app-config";
import { jsonResponse } from "../router/responses";
import { registerGet } from "../router/router";

export function registerBrandRoute(): void {
  const brand = { name: "Orvane", tagline: "Your team of agents, on Orvane", supportUrl: APP_CONFIG.webUrl };
  registerGet("/api/brand", () => jsonResponse({ brand, source: "file", file: "orvane" }));
}
