import { DEFAULT_ROUTE_PORT } from '@common/engine-events'
import { storage } from '../platform/storage'

/**
 * Returns the port of the engine's local server. The engine reports this port when it starts. Until then,
 * this is the default port.
 */
export const getLocalServerPort = (): number => Number(storage.get('route_port')) || DEFAULT_ROUTE_PORT
