/** The slug of the connector through which a bot works on its users' own computers. */
export const COMPUTER_CONNECTOR_SLUG = "my-computer";
