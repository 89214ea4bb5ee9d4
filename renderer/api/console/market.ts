import { orNoRows, post } from '../request'
import type { UpdateCheck, UpdateQuery } from './robots'

/** Anything but an empty answer means that the version must pass an audit. */
export type AuditDemand = object | string | number | boolean | null

type Version = { robotId: string; version: number }

export const checkMarketAppUpdate = (query: UpdateQuery) =>
  orNoRows(post<UpdateCheck[] | null>('/api/robot/market-resource/app-update-check', query))

export const preReleaseCheck = (version: Version) =>
  post<AuditDemand>('/api/robot/application/pre-release-check', version)
export const preSubmitAfterPublishCheck = (version: Version) =>
  post<AuditDemand>('/api/robot/application/pre-submit-after-publish-check', version)
/** Answers what to tell the user, if anything. */
export const submitAfterPublish = (application: { robotId: string; robotVersion: number; name: string }) =>
  post<string | null>('/api/robot/application/submit-after-publish', application)
