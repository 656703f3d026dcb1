import { join } from "node:path";
import { codeSessionSchema, SESSION_KEY } from "@shared/code/session";
import { z } from "zod";
import type { CodeMode } from "../../code/code-mode";
import type { Dialogs } from "../../host/dialogs/dialogs";
import type { PageMessages } from "../../host/page-messages";
import type { SecretStore } from "../../secrets/secret-store";
import { IMAGE_FILTER } from "../design-images";
import { downloadPicture } from "./download-picture";
import { createInspiration, type PlatformSignIn } from "./inspiration";
import { uploadPicture } from "./upload-picture";
import type { WebRequest } from "./web-request";

const settingsSchema = z.object({ picturesUrl: z.string().optional() });

interface Dependencies {
  readonly dialogs: Dialogs;
  readonly secrets: SecretStore;
  readonly request: WebRequest;
  readonly settings: Promise<object>;
  readonly code: CodeMode | undefined;
  /** The checkout's folder; undefined in a release. */
  readonly checkout: string | undefined;
}

export function registerWebServiceHandlers(page: PageMessages, dependencies: Dependencies): void {
  const { dialogs, secrets, request, settings, code, checkout } = dependencies;
  const inspiration = createInspiration({
    request,
    secrets,
    environment: process.env,
    dotenvFile: checkout && join(checkout, ".env.local"),
    serviceUrl: process.env.ORVANE_MOBBIN_API_URL?.replace(/\/+$/, ""),
    signIn: () => readSignIn(code),
  });
  page.handle("design:inspiration-available", inspiration.available);
  page.handle("design:inspiration-search", inspiration.search);
  page.handle("design:inspiration-image", (address) => downloadPicture(address, request));

  page.handle("design:upload-image", async () => {
    const service = process.env.ORVANE_ZORAVAR_UPLOAD_API || (await localUploadAddress(settings));
    if (!service) throw new Error("No image upload service is set up (ORVANE_ZORAVAR_UPLOAD_API)");
    const file = await dialogs.chooseFileToOpen({ title: "Choose an image", filter: IMAGE_FILTER });
    return file ? uploadPicture(file, service, request) : null;
  });
}

async function localUploadAddress(settings: Promise<object>): Promise<string | undefined> {
  const { picturesUrl } = settingsSchema.parse(await settings);
  return picturesUrl && `${picturesUrl}/uploads`;
}

/** Resolves to null if nobody is signed in, or without code mode, through which the shell gets the session. */
async function readSignIn(code: CodeMode | undefined): Promise<PlatformSignIn | null> {
  const session = codeSessionSchema.safeParse(await code?.secrets.get(SESSION_KEY)).data;
  if (!code || !session?.accessToken) return null;
  const apiUrl = (await code.apiUrl()).replace(/\/+$/, "").replace(/\/v1$/i, "");
  return { apiUrl, accessToken: session.accessToken };
}
