/** The platform's own engine: its instance id and its driver kind. The in-page backend offers no other. */
export const PLATFORM_ENGINE = "orvane";
