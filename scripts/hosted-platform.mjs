import { parseHttpUrl } from "./options.mjs";
import { exitWithError } from "./set-up.mjs";

/** The environment variables that configure a hosted platform, by page setting. */
export const HOSTED_VARIABLES = {
  backendUrl: "ORVANE_BACKEND_URL",
  webUrl: "ORVANE_WEB_URL",
  authServiceUrl: "ORVANE_AUTH_SERVICE_URL",
  authServiceKey: "ORVANE_AUTH_SERVICE_KEY",
};

/**
 * Returns the page settings for a hosted platform, or undefined if none is configured. An incomplete configuration is
 * an error: falling back to the local platform would hide the mistake.
 */
export function readHostedSettings() {
  const variables = Object.values(HOSTED_VARIABLES);
  const missing = variables.filter((variable) => !readVariable(variable));
  if (missing.length === variables.length) return undefined;
  if (missing.length > 0) exitWithError(`A hosted platform also needs ${missing.join(", ")}.`);
  return {
    backendUrl: readUrl(HOSTED_VARIABLES.backendUrl),
    webUrl: readUrl(HOSTED_VARIABLES.webUrl),
    authServiceUrl: readUrl(HOSTED_VARIABLES.authServiceUrl),
    authServiceKey: readVariable(HOSTED_VARIABLES.authServiceKey),
    ...readFontSettings(),
  };
}

/** Reads the optional font service. Without one, designs can only use installed fonts. */
function readFontSettings() {
  if (!readVariable("ORVANE_FONT_STYLESHEET_URL")) return {};
  const fontStylesheetUrl = readUrl("ORVANE_FONT_STYLESHEET_URL");
  const fontFilesUrl = readVariable("ORVANE_FONT_FILES_URL") ? readUrl("ORVANE_FONT_FILES_URL") : fontStylesheetUrl;
  return { fontStylesheetUrl, fontFilesUrl };
}

function readVariable(/** @type {string} */ variable) {
  return process.env[variable]?.trim() ?? "";
}

function readUrl(/** @type {string} */ variable) {
  return parseHttpUrl(variable, readVariable(variable)).href.replace(/\/+$/, "");
}
