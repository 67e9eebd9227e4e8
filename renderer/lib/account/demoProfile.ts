/** No real account can have this address; it marks the demo profile wherever the account is looked at. */
export const DEMO_USER_EMAIL = 'demo@tessary.invalid';

export const DEMO_PROFILE = {
  user: { id: 'demo', email: DEMO_USER_EMAIL, name: 'Demo' },
  balance: 0,
} as const;
