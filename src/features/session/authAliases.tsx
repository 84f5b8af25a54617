import { Redirect } from 'expo-router'

/** The usual names of the account screen's two forms, for links and typed addresses. */
export const SignInRedirect = () => <Redirect href="/auth?mode=signin" />
export const SignUpRedirect = () => <Redirect href="/auth?mode=signup" />
export const SignupRedirect = SignUpRedirect
