"""The programs of MachineBench.cpp in Python, to compare: python3 bench/RuleSystem/interpreter.py"""
import time


def counting_loop():
    i = 0.0
    while i < 100000:
        i = i + 1


def nested_loop():
    total = 0.0
    i = 0.0
    while i < 300:
        j = 0.0
        while j < 300:
            if i < j:
                total = total + i * 2
            else:
                total = total - 1
            j = j + 1
        i = i + 1


def one():
    x = 3.0
    return x - 2


def calls():
    i = 0.0
    while i < 30000:
        i = i + one()


for program in (counting_loop, nested_loop, calls):
    best = 1e9
    for _ in range(30):
        start = time.perf_counter()
        program()
        best = min(best, time.perf_counter() - start)
    print(f"{program.__name__:15} {best * 1e6:8.0f} us")
