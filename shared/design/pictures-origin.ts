/**
 * The origin of the local platform's pictures. Designs accept pictures over https only, and the local platform has no
 * certificate. The shell therefore intercepts requests to this origin, both from its browsers and for its own
 * downloads. Other programs cannot load these URLs.
 */
export const PICTURES_ORIGIN = "https://pictures.orvane.localhost";

/** The path, relative to the local platform's own URL, under which it serves the pictures. */
export const PICTURES_PATH = "/pictures";
