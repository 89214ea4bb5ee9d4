import { DEFAULT_ROUTE_PORT } from '@common/engine-events'
import { storage } from '../platform/storage'

/** Returns the port of the engine's local service, as the engine has last reported it. */
export const getServicePort = () => Number(storage.get('route_port')) || DEFAULT_ROUTE_PORT
