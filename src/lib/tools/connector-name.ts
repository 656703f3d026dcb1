import { capitalize } from "@shared/values/capitalize";

/** App names by slug, where capitalising the slug would not give the right spelling. */
const CONNECTOR_DISPLAY_NAMES: ReadonlyMap<string, string> = new Map([
  ["github", "GitHub"],
  ["gitlab", "GitLab"],
  ["gmail", "Gmail"],
  ["google_calendar", "Google Calendar"],
  ["google_drive", "Google Drive"],
  ["google_sheets", "Google Sheets"],
  ["google_docs", "Google Docs"],
  ["hubspot", "HubSpot"],
  ["linkedin", "LinkedIn"],
  ["notion", "Notion"],
  ["openai", "OpenAI"],
  ["youtube", "YouTube"],
  ["quickbooks", "QuickBooks"],
  ["clickup", "ClickUp"],
  ["airtable", "Airtable"],
  ["microsoft_outlook", "Outlook"],
  ["microsoft_teams", "Microsoft Teams"],
  ["onedrive", "OneDrive"],
  ["sharepoint", "SharePoint"],
  ["x", "X"],
  ["twitter", "X"],
]);

/** The display name for a connector slug such as `google-drive`. */
export function connectorDisplayName(slug: string): string {
  const key = slug.toLowerCase().replace(/[-.]/g, "_");
  return CONNECTOR_DISPLAY_NAMES.get(key) ?? titleOf(key);
}

function titleOf(key: string): string {
  return key.split("_").filter(Boolean).map(capitalize).join(" ");
}
