/**
 * A Python program that executes the Python code of a robot. Each line of its input describes one piece of
 * code to execute, in JSON. Its output contains the printed texts and the results, also in JSON. Variables
 * are passed as data, so their values are never executed as code.
 */
export const PYTHON_WORKER = String.raw`
import datetime, importlib.util, io, json, linecache, math, os, queue, random, re, sys, threading, traceback

tasks_in, answers = open(os.dup(0), encoding='utf-8'), open(os.dup(1), 'w', encoding='utf-8')
os.dup2(os.open(os.devnull, os.O_RDONLY), 0)
os.dup2(2, 1)
tasks, sources = queue.Queue(), {}

def listen():
    for line in tasks_in:
        tasks.put(line)
    os._exit(0)  # The engine is gone: no endless loop may outlive it.

def send(answer):
    answers.write(json.dumps(answer) + '\n')
    answers.flush()

class Record(dict):  # The answers of a form are read as form.name.
    def __getattr__(self, name):
        if name in self:
            return self[name]
        raise AttributeError(name)

class Printer(io.TextIOBase):
    rest = ''
    def write(self, text):
        *lines, self.rest = (self.rest + text).split('\n')
        for line in lines:
            send({'printed': line})
        if len(self.rest) > 10000:
            self.finish()
        return len(text)
    def finish(self):
        if self.rest:
            self.write('\n')

class RobotModules:
    def find_spec(self, name, path=None, target=None):
        return importlib.util.spec_from_loader(name, self) if name in sources else None
    def create_module(self, spec):
        return None
    def exec_module(self, module):
        load(module.__name__, vars(module))

def load(name, names):
    linecache.cache[name] = (0, None, sources[name].splitlines(True), name)
    names['gv'] = gv
    exec(compile(sources[name], name, 'exec'), names)
    return names

def plain(value):
    if isinstance(value, dict):
        return {str(key): plain(item) for key, item in value.items()}
    if isinstance(value, (list, tuple, set, range, type({}.keys()), type({}.values()))):
        return [plain(item) for item in value]
    is_exact = isinstance(value, int) and abs(value) < 2 ** 53 or isinstance(value, float) and math.isfinite(value)
    return value if value is None or is_exact else str(value)

def changed(now, before):
    return {name: value for name, value in plain(now).items() if name not in before or before[name] != value}

def work(task):
    if 'expression' in task:
        tools = {'datetime': datetime, 'json': json, 'math': math, 'random': random, 're': re, 'gv': gv}
        return eval(task['expression'].strip(), {**tools, **task['variables']})
    if 'source' in task:
        sources[task['module']] = task['source']
        return load(task['module'], {'__name__': task['module']})[task['function']](**task['args'])
    main = load(task['module'], {'__name__': task['module'], 'args': task['args']}).get('main')
    if not callable(main):
        return None
    return main(task['args']) if main.__code__.co_argcount else main()

gv = Record()
sys.stdout = sys.stderr = printer = Printer()
sys.path.insert(0, sys.argv.pop())  # The robot's packages go before the machine's.
sys.meta_path.append(RobotModules())
threading.Thread(target=listen, daemon=True).start()
sources.update(json.loads(tasks.get()))
while True:
    line = tasks.get()
    before, task = json.loads(line), json.loads(line, object_hook=Record)
    gv.clear()
    gv.update(task['gv'])
    try:
        answer = {
            'value': plain(work(task)),
            'args': plain(task.get('args', {})),
            'variables': changed(task['variables'], before['variables']),
            'gv': changed(gv, before['gv']),
        }
    except BaseException as error:
        own = [frame for frame in traceback.extract_tb(error.__traceback__) if frame.filename != '<string>']
        reason = traceback.format_exception_only(type(error), error)
        answer = {'error': reason[-1].strip(), 'traceback': ''.join(traceback.format_list(own) + reason).rstrip()}
    printer.finish()
    send(answer)
`
