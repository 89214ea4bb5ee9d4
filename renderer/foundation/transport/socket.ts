import { DEFAULT_ROUTE_PORT } from '@common/engine-events'
import { storage } from '../platform/storage'
import { quoteLongNumbers } from './exact-numbers'

/** A message that the client and the engine exchange over a WebSocket. */
export interface SocketMessage {
  channel?: string
  key?: string
  event_id?: string
  event_time?: number
  reply_event_id?: string
  uuid?: string
  send_uuid?: string
  data?: unknown
  err_msg?: string
  [field: string]: unknown
}

const defaults = {
  url: 'ws://127.0.0.1',
  /** The port that is used until the engine has reported its port. */
  port: DEFAULT_ROUTE_PORT,
  isHeart: false,
  heartTime: 60_000,
  heartMsg: 'ping',
  isReconnect: true,
  /** How many times the client reconnects after the connection was lost; -1 means without limit. */
  reconnectCount: -1,
  reconnectDelay: 10_000,
  /** If there is no connection after this number of milliseconds, the attempt is given up. */
  timeout: 10_000,
  /** If true, the constructor doesn't open a connection. The caller has to call `create` later. */
  noInitCreat: false,
  isDestory: false,
}

type SocketOptions = Partial<typeof defaults>

/**
 * A function that handles received messages. If the field `data` of a message is an object, the function gets
 * the message as JSON text, otherwise as a parsed object.
 */
type MessageListener = (message: string | SocketMessage) => void
type Listener<E extends Event> = (event: E) => void

/** Messages on these channels concern the connection itself. They aren't passed on to the listeners. */
const controlChannels = ['ping', 'pong', 'error', 'ask']

/**
 * A WebSocket connection to the engine. Depending on the options, it sends regular messages to keep the
 * connection open, and reconnects automatically.
 */
export class SocketClient {
  OPTIONS: typeof defaults
  ws?: WebSocket
  CALLBACK?: MessageListener
  FRAMECALLBACK?: (frame: SocketMessage) => void
  OPENCALLBACK?: Listener<Event>
  CLOSECALLBACK?: Listener<CloseEvent>
  ERRORCALLBACK?: Listener<Event>
  /** The timer that ends an attempt to connect after `timeout` milliseconds. */
  timer = 0
  HEART_TIMER = 0
  RECONNEC_TTIMER = 0

  constructor(path: string, options: SocketOptions) {
    const port = storage.get('route_port') || options.port || defaults.port
    this.OPTIONS = { ...defaults, url: `${defaults.url}:${port}/${path}`, ...options }
    if (!this.OPTIONS.noInitCreat) this.create()
  }

  create(onOpen?: Listener<Event>): void {
    const { url, timeout } = this.OPTIONS
    if (!url) throw new Error('地址不存在，无法建立通道')
    this.OPTIONS.isDestory = false
    const ws = new WebSocket(url)
    this.ws = ws
    clearTimeout(this.timer)
    this.timer = window.setTimeout(() => ws.close(), timeout)
    // Returns an event handler that ignores the events of an old connection, after this connection was
    // replaced or closed.
    const ifCurrent =
      <E extends Event>(handle: Listener<E>) =>
      (event: E) => {
        if (this.ws === ws) handle(event)
      }
    ws.onopen = ifCurrent((event) => this.onOpen(event, onOpen))
    ws.onmessage = ifCurrent((event: MessageEvent) => this.onMessage(event))
    ws.onerror = ifCurrent((event) => this.onError(event))
    ws.onclose = ifCurrent((event: CloseEvent) => this.onClose(event))
  }

  private onOpen(event: Event, onOpen?: Listener<Event>): void {
    console.log('onopen:', this.OPTIONS.url)
    clearTimeout(this.timer)
    if (this.OPTIONS.isHeart) this.beat()
    clearTimeout(this.RECONNEC_TTIMER)
    const listener = this.OPENCALLBACK ?? onOpen
    listener?.(event)
  }

  private beat(): void {
    this.send({ channel: this.OPTIONS.heartMsg })
    this.HEART_TIMER = window.setTimeout(() => this.beat(), this.OPTIONS.heartTime)
  }

  private onMessage({ data }: MessageEvent): void {
    let frame: SocketMessage
    try {
      frame = JSON.parse(quoteLongNumbers(data))
    } catch (error) {
      console.error('A frame is not JSON:', error)
      return
    }
    if (!frame) return
    if (frame.channel && controlChannels.includes(frame.channel)) return
    this.FRAMECALLBACK?.(frame)
    this.CALLBACK?.(typeof frame.data === 'object' ? JSON.stringify(frame) : frame)
  }

  private onError(event: Event): void {
    console.log('onerror:', event)
    clearTimeout(this.timer)
    this.ERRORCALLBACK?.(event)
  }

  private onClose(event: CloseEvent): void {
    console.log('onclose:', event)
    clearTimeout(this.timer)
    clearTimeout(this.HEART_TIMER)
    if (!this.OPTIONS.isDestory && this.OPTIONS.isReconnect) this.reconnect()
    this.CLOSECALLBACK?.(event)
  }

  private reconnect(): void {
    clearTimeout(this.RECONNEC_TTIMER)
    if (this.OPTIONS.reconnectCount === 0) {
      this.OPTIONS.isDestory = true
      return
    }
    this.RECONNEC_TTIMER = window.setTimeout(() => this.create(), this.OPTIONS.reconnectDelay)
    if (this.OPTIONS.reconnectCount > 0) this.OPTIONS.reconnectCount--
  }

  /** Sends a message. If the connection isn't open, the function doesn't throw an error, but returns it. */
  send(message: SocketMessage): Error | void {
    if (!this.isConnect()) return new Error('没有连接到服务器，无法推送')
    this.ws?.send(JSON.stringify(message))
  }

  sendText(text: string): void {
    if (typeof text !== 'string') throw new Error('请发送文本消息')
    this.ws?.send(text)
  }

  isConnect(): boolean {
    return this.ws?.readyState === WebSocket.OPEN
  }

  bindMessage(listener?: MessageListener): void {
    this.CALLBACK = listener ?? this.CALLBACK
  }

  /**
   * Sets a function that gets every received message as a parsed object. This is faster than `bindMessage`,
   * which converts some messages back to text.
   */
  bindFrame(listener: (frame: SocketMessage) => void): void {
    this.FRAMECALLBACK = listener
  }

  bindOpen(listener?: Listener<Event>): void {
    this.OPENCALLBACK = listener ?? this.OPENCALLBACK
  }

  bindClose(listener?: Listener<CloseEvent>): void {
    this.CLOSECALLBACK = listener ?? this.CLOSECALLBACK
  }

  bindError(listener?: Listener<Event>): void {
    this.ERRORCALLBACK = listener ?? this.ERRORCALLBACK
  }

  /** Closes the connection and removes all listeners. `create` can open a new connection afterwards. */
  destroy(): void {
    clearTimeout(this.timer)
    clearTimeout(this.HEART_TIMER)
    clearTimeout(this.RECONNEC_TTIMER)
    this.OPTIONS.isDestory = true
    const { ws } = this
    this.ws = undefined
    this.CALLBACK = undefined
    this.FRAMECALLBACK = undefined
    this.OPENCALLBACK = undefined
    this.CLOSECALLBACK = undefined
    this.ERRORCALLBACK = undefined
    ws?.close()
  }
}
