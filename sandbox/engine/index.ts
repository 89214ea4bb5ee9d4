import fastify from 'fastify'
import websocket from '@fastify/websocket'
import multipart from '@fastify/multipart'
const server = fastify()
await server.register(websocket)
await server.register(multipart)
console.log('hi')
