import { z } from "zod";

const settingsSchema = z.object({ picturesUrl: z.string().optional() });

/**
 * Returns a handler that forwards requests for `PICTURES_ORIGIN` to the local platform. With a hosted platform it
 * responds with an error.
 */
export function createLocalPictureHandler(settings: Promise<object>): (request: Request) => Promise<Response> {
  return async ({ url, method }) => {
    const { picturesUrl } = settingsSchema.parse(await settings);
    if (!picturesUrl || method !== "GET") return new Response(null, { status: 404 });
    return fetch(picturesUrl + new URL(url).pathname);
  };
}
