export * as AuthKit from './auth-kit'
