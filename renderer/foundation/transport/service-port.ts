import { DEFAULT_ROUTE_PORT } from '@common/engine-events'
import { storage } from '../platform/storage'

/** The port of the engine's service, as it was last reported. */
export const servicePort = () => Number(storage.get('route_port')) || DEFAULT_ROUTE_PORT
