import { randomBytes } from 'node:crypto';
import type { Auth } from './createAuth.ts';

interface LocalAccount {
  email: string;
  password: string;
}

/**
 * An account with a verified address, for whoever runs this service. An account that is there already gets the new
 * password and is signed out everywhere.
 */
export async function makeLocalAccount(
  auth: Auth,
  {
    email,
    name = 'You',
    password = randomBytes(15).toString('base64url'),
  }: Partial<LocalAccount> & { email: string; name?: string },
): Promise<LocalAccount & { id: string }> {
  const { internalAdapter: accounts, password: passwords } = await auth.$context;
  const hash = await passwords.hash(password);
  const user =
    (await accounts.findUserByEmail(email))?.user ??
    (await accounts.createUser({ email, name, emailVerified: true }, { method: 'email-password' }));
  await accounts.updateUser(user.id, { emailVerified: true });
  if (await accounts.findCredentialAccount(user.id)) await accounts.updatePassword(user.id, hash);
  else
    await accounts.linkAccount({
      userId: user.id,
      accountId: user.id,
      providerId: 'credential',
      password: hash,
    });
  await accounts.deleteUserSessions(user.id);
  return { email, password, id: user.id };
}
