/** The user of a demo build. Nobody can have this address: the domain is reserved, and the backend refuses it. */
export const DEMO_USER_EMAIL = 'demo@tessary.invalid';
