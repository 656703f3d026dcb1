/**
 * The origin of the local platform's pictures. Designs take pictures over https only, and the local platform has no
 * certificate. The shell therefore answers this origin itself, for its browsers and its own downloads; elsewhere such an
 * address leads nowhere.
 */
export const PICTURES_ORIGIN = "https://pictures.orvane.localhost";

/** Where the local platform serves them, below its own address. */
export const PICTURES_PATH = "/pictures";
